// Blocks every workplace page until it is known which workplace it opens.
import { install as gate } from '../assets/cloud/boot.ts'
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
gate(storage)
