// Where this deployment's cloud is. Without an address and a key the application works on this device alone.
globalThis.TAVCFG = {
  url: '',
  key: '',
}
