import { Buffer } from 'node:buffer'
import { inflateSync } from 'node:zlib'

const PRIMER_BLOQUE = 8
/** Length, kind and check sum around the data of each block. */
const MARCO = 12
const IDAT = 0x49444154
/** More than any colour profile has; packed, it unfolds to a thousand times as much at most. */
const BYTES_DE_OTROS = 100_000

/** Whether a PNG unfolds to more than the `maximo` bytes that its size promises: some megabytes would fill all memory. */
export function esBomba(png: Uint8Array, maximo: number): boolean {
  const vista = new DataView(png.buffer, png.byteOffset, png.byteLength)
  const pixeles: Uint8Array[] = []
  for (let lugar = PRIMER_BLOQUE; lugar + MARCO <= png.byteLength; ) {
    const largo = vista.getUint32(lugar)
    if (vista.getUint32(lugar + 4) === IDAT) pixeles.push(png.subarray(lugar + 8, lugar + 8 + largo))
    else if (largo > BYTES_DE_OTROS) return true
    lugar += MARCO + largo
  }
  try {
    inflateSync(Buffer.concat(pixeles), { maxOutputLength: maximo })
    return false
  } catch {
    return true
  }
}
