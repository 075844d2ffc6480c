// The sample chooser is for devices without an account: the gate sends the others to the start page.
import { install as gate } from '../assets/cloud/boot.ts'
import { openPageStorage } from '../assets/cloud/page-storage.ts'
import { keepReserve } from '../assets/cloud/reserve.ts'

const storage = openPageStorage()
keepReserve(storage)
gate(storage)
