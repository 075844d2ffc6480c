import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { nativeTheme } from '../theme.ts'
import * as elements from './elements.ts'
import * as filesList from './files-list.ts'
import * as filesPage from './files-page.ts'
import * as message from './message.ts'
import * as printPage from './print-page.ts'

const FUNCTIONS = Object.values({ ...elements, ...message, ...filesList, ...filesPage, ...printPage })

/** The one page of all dialogs. It needs no server and no other file; `start` is what it does first. */
export function dialogPage(title: string, arabic: boolean, start = '') {
  const language = arabic ? 'lang="ar" dir="rtl"' : 'lang="en" dir="ltr"'
  const theme = nativeTheme.shouldUseDarkColors ? 'dark' : 'light'
  return `<!doctype html>
<html ${language} class="${theme}" translate="no">
<meta charset="utf-8">
<style>${readFonts()}${readFileSync(new URL('style.css', import.meta.url), 'utf8')}</style>
<body></body>
<script>
${FUNCTIONS.join('\n')}
document.title = ${literal(title)}
${start}
</script>
</html>`
}

/** Writes a value into a script; the text may hold the end of one. */
export function literal(value: unknown) {
  return JSON.stringify(value).replaceAll('<', '\\u003c')
}

/** The product's font, with its files inside the style sheet. */
function readFonts() {
  const sheet = new URL(import.meta.resolve('@fontsource-variable/readex-pro'))
  return readFileSync(fileURLToPath(sheet), 'utf8').replaceAll(/url\((\.[^)]+)\)/g, (_, file: string) => {
    return `url(data:font/woff2;base64,${readFileSync(new URL(file, sheet), 'base64')})`
  })
}
