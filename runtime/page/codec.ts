// Values as text, for messages between a page and the shell: JSON, and what else a message may hold.
// These functions are also written into the page as text, so they use only each other and what both sides have.

export function encode(value: unknown): string {
  return JSON.stringify(swapParts(value, packPart))
}

export function decode(text: string): unknown {
  const value: unknown = JSON.parse(text)
  return text.includes('"\\u0000kind"') ? swapParts(value, unpackPart) : value
}

/** Changes the parts of a value that `swap` answers for. What holds none of them stays as it is, uncopied. */
export function swapParts(value: unknown, swap: (part: unknown) => unknown): unknown {
  if (typeof value === 'boolean' || value === null) return value
  const swapped = swap(value)
  // A replacement isn't walked again. Whoever swaps a container must therefore swap its contents
  // as well, as the Map and Set cases do.
  if (swapped !== value) return swapped
  // The keys of a typed array are its elements, and a walk would visit them one by one.
  if (typeof value !== 'object' || ArrayBuffer.isView(value)) return value

  const parts = value as Record<string, unknown>
  let copy: Record<string, unknown> | undefined
  for (const key of Object.keys(parts)) {
    const part = swapParts(parts[key], swap)
    if (part === parts[key]) continue
    // Copied at the first changed part, so the caller's value is never written to. For { a: 1, b:
    // 2n } the copy is made at b and a comes along unchanged.
    copy ??= (Array.isArray(value) ? [...value] : { ...value }) as Record<string, unknown>
    copy[key] = part
  }
  return copy ?? value
}

interface Packed {
  '\0kind': string
  value?: unknown
}

export function packPart(part: unknown): unknown {
  // JSON drops an undefined `value`, so 'undefined' travels as its kind alone.
  const pack = (kind: string, value?: unknown): Packed => ({ '\0kind': kind, value })
  if (typeof part === 'string') return part
  if (part === undefined) return pack('undefined')
  // JSON would turn NaN and the infinities into null; as text, "Infinity" comes back through
  // Number().
  if (typeof part === 'number') return Number.isFinite(part) ? part : pack('Number', String(part))
  if (typeof part === 'bigint') return pack('BigInt', String(part))
  if (typeof part !== 'object') throw new Error('An object could not be cloned.')
  if (part instanceof Date) return pack('Date', part.getTime())
  if (part instanceof Map) return pack('Map', swapParts([...part], packPart))
  if (part instanceof Set) return pack('Set', swapParts([...part], packPart))
  // These fields aren't enumerable on an ordinary error, so JSON would write {}. Others, such as
  // `code`, are not carried over.
  if (part instanceof Error) return pack('Error', { name: part.name, message: part.message, stack: part.stack })
  if (part instanceof ArrayBuffer) return pack('ArrayBuffer', toBase64(new Uint8Array(part)))
  if (ArrayBuffer.isView(part)) {
    // A view may cover just a part of its buffer; offset and length keep the rest out of the
    // message.
    const bytes = new Uint8Array(part.buffer, part.byteOffset, part.byteLength)
    // Node's own kind of bytes is unknown to pages.
    const kind = part.constructor.name === 'Buffer' ? 'Uint8Array' : part.constructor.name
    return pack(kind, toBase64(bytes))
  }
  return part
}

export function unpackPart(part: unknown): unknown {
  if (typeof part !== 'object' || part === null || !('\0kind' in part)) return part
  const { '\0kind': kind, value } = part as Packed
  switch (kind) {
    case 'undefined':
      return undefined
    case 'Number':
      return Number(value)
    case 'BigInt':
      return BigInt(value as string)
    case 'Date':
      return new Date(value as number)
    case 'Map':
      return new Map(swapParts(value, unpackPart) as [unknown, unknown][])
    case 'Set':
      return new Set(swapParts(value, unpackPart) as unknown[])
    case 'Error':
      // The name is restored as a property, not the class: a TypeError comes back as a plain Error
      // named 'TypeError'.
      return Object.assign(new Error(), value)
    case 'ArrayBuffer':
      return fromBase64(value as string)
  }
  // What remains is the constructor name of a view. A Float32Array of two numbers travels as 8
  // bytes and is built over them again with two elements.
  const View = (globalThis as unknown as Record<string, new (buffer: ArrayBuffer) => unknown>)[kind]
  if (!View) throw new Error(`a message holds an unknown kind of value: ${kind}`)
  return new View(fromBase64(value as string))
}

export function toBase64(bytes: Uint8Array) {
  if (typeof Buffer === 'undefined') return bytes.toBase64()
  return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64')
}

export function fromBase64(text: string): ArrayBuffer {
  if (typeof Buffer === 'undefined') return Uint8Array.fromBase64(text).buffer
  // Node may place a small Buffer inside a larger shared pool. The copy has a buffer of its own,
  // exactly as long as the bytes, which the views built on it rely on for their length.
  return new Uint8Array(Buffer.from(text, 'base64')).buffer
}
