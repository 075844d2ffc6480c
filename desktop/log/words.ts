/** What the error log may write in clear. */
export interface Vocabulary {
  words: ReadonlySet<string>
  /** Names of the files in the shell's own program folder. */
  files: ReadonlySet<string>
}

export interface ProgramTexts {
  /** Every word in the shell's own text constants. */
  words: () => Iterable<string>
  programFiles: () => Iterable<string>
}

export function readVocabulary({ words, programFiles }: ProgramTexts): Vocabulary {
  const known = [...USUAL.split(/\s+/), ...readable(words)]
  return { words: new Set(known.filter((word) => !MEDICINE.test(word))), files: new Set(readable(programFiles)) }
}

function readable(read: () => Iterable<string>) {
  try {
    return [...read()]
  } catch {
    // Without the program's own texts the log still says what kind of error it was.
    return []
  }
}

/** The drug library tests itself with these. A medicine's name is record content, wherever it stands. */
const MEDICINE = /warfarin|aspirin|amoxicillin/i

/** The usual words of error messages. */
const USUAL = `
Error AggregateError EvalError RangeError ReferenceError SuppressedError SyntaxError TypeError URIError
DOMException AbortError ConstraintError DataCloneError InvalidStateError NetworkError NotAllowedError NotFoundError
NotReadableError NotSupportedError OperationError QuotaExceededError SecurityError TimeoutError
Uncaught in at new Object Function anonymous native internal

Promise promise async await all index rejected rejection unhandled UnhandledPromiseRejection
Module module modules package find import imported from export exports require loader cjs esm
node process processTicksAndRejections task_queues timers events eval
undefined null NaN

Cannot cannot read properties property of null reading setting is not a an the function defined iterable constructor
object Assignment to constant variable Unexpected token end input JSON position valid non-whitespace character after
Invalid invalid argument arguments type value must be one Received received instance string number boolean Maximum
call stack size exceeded Out memory heap out failed Failed fetch network timeout timed connection refused reset closed
socket hang up aborted open file directory no such permission denied operation permitted resource busy or locked space
left on device read-only database disk image malformed full table constraint UNIQUE unique transaction within unable
quick_check integrity_check corrupt HTTP status code exit Port should

ENOENT EPERM EACCES EBUSY ENOSPC EROFS EIO EEXIST ENOTEMPTY EMFILE ENFILE EINVAL EPIPE ECONNRESET ECONNREFUSED
ECONNABORTED ETIMEDOUT EHOSTUNREACH ENETUNREACH ENOTFOUND EAI_AGAIN EADDRINUSE EADDRNOTAVAIL

ERR_INTERNET_DISCONNECTED ERR_NAME_NOT_RESOLVED ERR_CONNECTION_RESET
ERR_SQLITE_ERROR ERR_SOCKET_BAD_PORT ERR_MODULE_NOT_FOUND MODULE_NOT_FOUND

crashed oom killed clean-exit abnormal-exit launch-failed memory-eviction GPU Utility Renderer Browser
`.trim()
