import type { Size } from 'electron'
import type { Cdp } from './cdp.ts'

/** A browser can't be told to zoom: it lays the page out for another size and scale instead. */
export async function layOut(cdp: Cdp, factor: number, size?: Size) {
  cdp.tell('Emulation.clearDeviceMetricsOverride')
  if (factor === 1) return
  const expression = '({ width: innerWidth, height: innerHeight, scale: devicePixelRatio })'
  const { result } = await cdp.send('Runtime.evaluate', { expression, returnByValue: true })
  const { width, height, scale } = { ...result.value, ...size }
  await cdp.send('Emulation.setDeviceMetricsOverride', {
    width: Math.round(width / factor),
    height: Math.round(height / factor),
    deviceScaleFactor: scale * factor,
    scale: factor,
    dontSetVisibleSize: true,
    mobile: false,
  })
}
