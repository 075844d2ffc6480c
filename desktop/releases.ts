// What the rest of the shell asks of a downloaded release of the page files, when this run serves one.

export interface ReleaseFile {
  path: string
  sha256: string
  size: number
}

export interface Releases {
  /** The file that answers a page's path; "missing" when the release has none; undefined for the installed file. */
  resolve(path: string): ReleaseFile | 'missing' | undefined
  /** Whether the bytes just read are still those of the release. */
  verifyServed(path: string, file: ReleaseFile, bytes: Uint8Array): boolean
  pageMissing(path: string): void
  /** Whether the release lacked this page within the last 30 seconds. */
  wasMissing(path: string): boolean
  /** Whose fault an error in a file is: the release's own, or one that the installed files share. */
  whose(address: string): 'release' | 'shared'
  health(report: { err: 1; what: string; shared: boolean } | { ok: 1 }): boolean
  /** A line in the release log. */
  log(line: string): void
  note(detail: string): boolean
}
