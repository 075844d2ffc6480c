import { safeStorage as storage } from '../cloud/safe-storage.ts'

const USED = 'tavrel.onboarded'

/** From now on a guest is taken for somebody who knows the program. */
export const markUsed = () => storage.write(USED, '1')
export const isUsed = () => storage.read(USED) === '1'
