// What the dialogs' page is made of. Its functions are written into the page as text, by their names,
// so they use only each other and what a browser has.

export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]>,
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const made = document.createElement(tag)
  Object.assign(made, properties)
  made.append(...children)
  return made
}

export function icon(name: string, size: number) {
  const circle = 'M2 12a10 10 0 1 0 20 0a10 10 0 1 0-20 0'
  const shapes: Record<string, string> = {
    info: `${circle}M12 16v-4M12 8h.01`,
    question: `${circle}M9 9.5a3 2.5 0 0 1 6 0c0 2-2 2-3 3.5M12 17h.01`,
    warning: 'm21.73 18-8-14a2 2 0 0 0-3.48 0l-8 14A2 2 0 0 0 4 21h16a2 2 0 0 0 1.73-3M12 9v4M12 17h.01',
    error: `${circle}M15 9l-6 6M9 9l6 6`,
    folder:
      'M20 20a2 2 0 0 0 2-2V8a2 2 0 0 0-2-2h-7.9a2 2 0 0 1-1.69-.9L9.6 3.9A2 2 0 0 0 7.93 3H4a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2Z',
    file: 'M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8l6 6v12a2 2 0 0 1-2 2zM14 2v5a1 1 0 0 0 1 1h5',
    up: 'm5 12 7-7 7 7M12 19V5',
  }
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
  for (const [key, value] of Object.entries({ viewBox: '0 0 24 24', width: size, height: size, class: name })) {
    svg.setAttribute(key, String(value))
  }
  const path = document.createElementNS(svg.namespaceURI, 'path')
  path.setAttribute('d', shapes[name] ?? '')
  svg.append(path)
  return svg
}
