/**
 * A window that hung gets the press of a key before it hears what other windows did meanwhile. After this it has heard:
 * the shift that they closed isn't closed again.
 */
export const heardOthers = () => new Promise((resolve) => setTimeout(resolve))
