// Codes that support signs for one PC.
import { createPublicKey, type KeyObject, verify } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { part } from '../bridge/calls/text.ts'
import { errorCode } from '../files.ts'

/** The keys that support signs with, by their id. */
export type Issuers = ReadonlyMap<string, KeyObject>

export interface Claim {
  v: 1
  device: string
  kid: string
  use: string
  challenge: string
}

const LONGEST = 2048
const LONGEST_CLAIM = 1500

/** A file of key ids, each with its public key in base64 (SPKI, DER). Without it no code is taken. */
export function readIssuers(file: string, note: (line: string) => void): Issuers {
  try {
    const keys: Record<string, string> = JSON.parse(readFileSync(file, 'utf8'))
    return new Map(
      Object.entries(keys).map(([id, key]) => [
        id,
        createPublicKey({ key: Buffer.from(key, 'base64'), format: 'der', type: 'spki' }),
      ]),
    )
  } catch (reason) {
    const isAbsent = errorCode(reason) === 'ENOENT'
    note(`offline: ${isAbsent ? 'no support keys are shipped' : `the support keys cannot be read: ${reason}`}`)
    return new Map()
  }
}

/** The claim of a code that is signed for this device. */
export function readSupportCode(code: string, { prefix, device, issuers }: Reading): Partial<Claim> | undefined {
  const [, signed = '', start, body = '', signature = ''] =
    /^(([A-Z0-9]+)\.([A-Za-z0-9_-]+))\.([A-Za-z0-9_-]{86})$/.exec(code) ?? []
  if (code.length > LONGEST || start !== prefix || body.length > LONGEST_CLAIM) return undefined
  try {
    const claim = part<Claim>(JSON.parse(Buffer.from(body, 'base64url').toString()))
    const key = issuers.get(String(claim.kid))
    if (claim.v !== 1 || claim.device !== device || key?.asymmetricKeyType !== 'ed25519') return undefined
    return verify(null, Buffer.from(signed), key, Buffer.from(signature, 'base64url')) ? claim : undefined
  } catch {
    return undefined
  }
}

interface Reading {
  prefix: string
  /** This PC's device id. */
  device: string
  issuers: Issuers
}
