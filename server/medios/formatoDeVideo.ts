import { open } from 'node:fs/promises'
import type { FormatoDeVideo } from './convertirVideo.ts'

const PARTES_DE_MOV = new Set(['ftyp', 'moov', 'mdat', 'wide', 'free', 'skip', 'pnot'])
const PRINCIPIO_DE_MATROSKA = '1a45dfa3'

/** What a file's first bytes say it is, whatever its name and its sender say: MP4 and MOV, or WebM. */
export async function formatoDeVideo(ruta: string): Promise<FormatoDeVideo | null> {
  await using archivo = await open(ruta)
  const { buffer: principio } = await archivo.read(Buffer.alloc(8), 0, 8, 0)
  if (PARTES_DE_MOV.has(principio.toString('latin1', 4))) return 'mov'
  return principio.toString('hex', 0, 4) === PRINCIPIO_DE_MATROSKA ? 'matroska' : null
}
