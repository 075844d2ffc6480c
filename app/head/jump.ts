// Takes the start page to the workplace that this device holds, before anything of the start page shows.
import { addressHeld } from '../assets/cloud/jump.rules.ts'
import { leaveStart } from '../assets/cloud/leave-start.ts'

try {
  const address = addressHeld(new URLSearchParams(location.search), (key) => localStorage.getItem(key))
  if (address) leaveStart(address)
} catch {} // The start page goes on and finds the way itself.
