import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Node, parse } from 'acorn'

/**
 * Every word in the text constants of the built shell: what its error log may write in clear.
 * Only files directly in the folder count. Lookup engines belong below it, since their texts name medicines.
 */
export function programWords(folder: string) {
  const words = new Set<string>()
  for (const file of globSync(join(folder, '*.{js,cjs}'))) {
    visit(parse(readFileSync(file, 'utf8'), { ecmaVersion: 'latest', sourceType: 'module' }), (text) => {
      for (const word of text.match(/[A-Za-z][A-Za-z_-]+/g) ?? []) {
        if (word.length <= 24) words.add(word)
      }
    })
  }
  return [...words].sort()
}

function visit(node: Node, found: (text: string) => void) {
  if (node.type === 'Literal' && 'value' in node && typeof node.value === 'string') found(node.value)
  if (node.type === 'TemplateElement' && 'value' in node) found((node.value as { cooked?: string }).cooked ?? '')
  for (const part of Object.values(node)) {
    for (const child of Array.isArray(part) ? part : [part]) {
      if (child && typeof child === 'object' && typeof child.type === 'string') visit(child, found)
    }
  }
}
