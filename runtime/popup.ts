import type { BrowserWindowConstructorOptions } from 'electron'

/** A window that a page opens itself. */
export interface Popup {
  url: string
  frameName: string
  options: BrowserWindowConstructorOptions
}

/** The place that a page wishes for its new window, such as "width=400,left=20". */
export function readFeatures(features: string): BrowserWindowConstructorOptions {
  const wishes = new Map(
    features.split(',').map((part): [string, number] => {
      const [name = '', value = ''] = part.split('=')
      return [name.trim(), Number.parseInt(value, 10)]
    }),
  )
  const number = (...names: string[]) => names.map((name) => wishes.get(name)).find(Number.isFinite)
  const place = {
    width: number('width', 'innerWidth'),
    height: number('height', 'innerHeight'),
    x: number('left', 'screenX'),
    y: number('top', 'screenY'),
  }
  return Object.fromEntries(Object.entries(place).filter(([, value]) => value !== undefined))
}

/** Without "popup" the browser would open a tab. */
export function writeFeatures({ width = 800, height = 600, x, y }: BrowserWindowConstructorOptions, asked: string) {
  const kept = asked.split(',').filter((part) => /^\s*(noopener|noreferrer)\b/.test(part))
  const place = [`width=${width}`, `height=${height}`, ...(x === undefined ? [] : [`left=${x}`, `top=${y}`])]
  return ['popup', ...place, ...kept].join()
}
