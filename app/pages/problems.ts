// What is wrong with the saving and the sync, on every workplace page of an account.
import type {} from '../assets/cloud/boot.ts'
import { install as problems } from '../assets/cloud/problems/problems.ts'

// The page's own script may still be on its way.
if (document.readyState === 'complete') start()
else addEventListener('load', start, { once: true })

function start() {
  const boot = globalThis.TAVBOOT
  if (boot.on && !globalThis.TAVPROBLEMS) problems(boot)
}
