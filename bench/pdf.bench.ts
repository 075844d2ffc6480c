import { randomBytes } from 'node:crypto'
import type { Bridge } from '../desktop/bridge/contract.ts'
import { startApplication } from '../journeys/app.ts'
import { bench, print } from './measure.ts'

declare const tavrelDesktop: Bridge

/** Characters of markup: the most that a page may send. */
const LONGEST = 4_000_000

/** The largest documents that become a PDF, which must be done within 20 seconds. */
export async function measure() {
  const line = '<p>نتيجة الفحص ضمن الحدود الطبيعية Result within the normal range 12.5 mg/dL</p>'
  const sheet = `<section style="break-after: page"><h1>تقرير</h1>${line.repeat(30)}</section>`
  const picture = `<img src="data:image/bmp;base64,${bitmap(700, 700).toString('base64')}">`
  const documents = {
    'PDF of one page': sheet,
    'PDF of 4,000,000 characters, text': sheet.repeat(LONGEST / sheet.length),
    'PDF of 4,000,000 characters, pictures': picture.repeat(LONGEST / picture.length),
  }
  const app = startApplication(bench)
  const page = await app.page()
  for (const [name, html] of Object.entries(documents)) {
    const { time, answer } = await page.evaluate(async (html) => {
      const from = performance.now()
      const answer = await tavrelDesktop.pdf({ html })
      return { time: performance.now() - from, answer: answer.ok ? 'done' : answer.error }
    }, html)
    print(`${name} (${answer})`, time)
  }
  await app.stop()
}

/** A picture of noise, which no PDF can make smaller. */
function bitmap(width: number, height: number) {
  const header = Buffer.alloc(54)
  header.write('BM')
  header.writeUInt32LE(54, 10)
  header.writeUInt32LE(40, 14)
  header.writeInt32LE(width, 18)
  header.writeInt32LE(height, 22)
  header.writeUInt16LE(1, 26)
  header.writeUInt16LE(24, 28)
  return Buffer.concat([header, randomBytes(width * height * 3)])
}
