// What the start page needs before it draws: this device's stores, and the account that the shell keeps.
import { installSignInMethods } from '../assets/cloud/configuration.ts'
import { install as localAccount } from '../assets/cloud/local-account.ts'
import { openPageStorage } from '../assets/cloud/page-storage.ts'
import { install as release } from '../assets/cloud/release.ts'
import { keepReserve } from '../assets/cloud/reserve.ts'
import { install as stores } from '../assets/cloud/stores.ts'

const storage = openPageStorage()
keepReserve(storage)
stores(storage)
release() // reads the keys that the stores have brought back
localAccount(storage)
installSignInMethods()
