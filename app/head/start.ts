// What the start page needs before it draws: this device's stores, and the account that the shell keeps. An open offline
// account goes on to its workplace from here.
import { installSignInMethods } from '../assets/cloud/configuration.ts'
import { offlinePlace } from '../assets/cloud/jump.rules.ts'
import { leaveStart } from '../assets/cloud/leave-start.ts'
import { install as localAccount } from '../assets/cloud/local-account.ts'
import { openPageStorage } from '../assets/cloud/page-storage.ts'
import { install as release } from '../assets/cloud/release.ts'
import { keepReserve } from '../assets/cloud/reserve.ts'
import { addressOf } from '../assets/cloud/route.rules.ts'
import { safeStorage } from '../assets/cloud/safe-storage.ts'
import { install as stores } from '../assets/cloud/stores.ts'

const storage = openPageStorage()
keepReserve(storage)
stores(storage)
release() // reads the keys that the stores have brought back
localAccount(storage)
installSignInMethods()
openOfflinePlace()

function openOfflinePlace() {
  const local = globalThis.TAVLOCAL
  if (!local?.active) return
  const found = offlinePlace(new URLSearchParams(location.search), safeStorage.read, TAVRELEASE.opens)
  if (!found) return
  local.choose(found.account, found.place)
  // A workplace that can't be stored as this device's own would send the window back, and so on without end.
  if (safeStorage.read('tavrel.cloud.wp') === found.place.id) leaveStart(addressOf(found.place))
}
