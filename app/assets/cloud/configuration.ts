/** This deployment's settings; config.js holds them. */
export interface Configuration {
  /** The cloud's origin. */
  url: string
  /** Its publishable key. */
  key: string
  /** Nobody works here without an account. */
  hostedWorkspace?: boolean
  /** The base of public card links where the server gives none. */
  links?: string
  /** False turns off item codes of lab orders. */
  labItemCodes?: boolean
}

/** Ways to sign in beside e-mail and phone. */
export interface SignInMethods {
  google: boolean
  whatsapp: boolean
}

declare global {
  var TAVCFG: Configuration | undefined
  var TAVCONFIG_AUTH: SignInMethods | undefined
}

export function installSignInMethods() {
  globalThis.TAVCONFIG_AUTH ??= { google: false, whatsapp: Boolean(globalThis.tavrelDesktop?.wa) }
}
