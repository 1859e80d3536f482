/**
 * Arguments with which PowerShell runs a script that stands in the command itself: no shell reads it, and there is no
 * file that could be exchanged.
 */
export const conGuion = (guion: string) =>
  ['-NoProfile', '-NonInteractive', '-EncodedCommand', codificarPs(guion)] as const

export const codificarPs = (guion: string): string => Buffer.from(guion, 'utf16le').toString('base64')

/** PowerShell ends a text at typographic quotes too, so those are doubled with the plain one. */
export const comillaPs = (texto: string): string =>
  `'${texto.replace(/['\u2018\u2019\u201a\u201b]/g, '$&$&')}'`
