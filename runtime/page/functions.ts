import { type Node, parse } from 'acorn'

/**
 * The functions that a preload script gives to `executeInMainWorld`, as text. The content policy of a page forbids
 * that they are made from text there, so they must come with the page's first script.
 */
export function findOwnFunctions(preload: string): string[] {
  if (!preload.includes('executeInMainWorld')) return []
  const found: string[] = []
  try {
    visit(parse(preload, { ecmaVersion: 'latest', allowReturnOutsideFunction: true }), (node) => {
      const { type, key, value } = node as Node & { key?: { name?: string }; value?: Node }
      if (type === 'Property' && key?.name === 'func' && value) found.push(preload.slice(value.start, value.end))
    })
  } catch {
    // A mistake in the script is reported where it runs.
  }
  return found
}

function visit(node: Node, see: (node: Node) => void) {
  see(node)
  for (const part of Object.values(node)) {
    for (const child of Array.isArray(part) ? part : [part]) {
      if (child && typeof child === 'object' && typeof child.type === 'string') visit(child, see)
    }
  }
}
