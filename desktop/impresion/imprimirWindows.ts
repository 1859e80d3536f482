import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, sep } from 'node:path'
import type { Equipo } from '../sistema/Equipo.ts'
import { SCRIPT_RAW } from './SCRIPT_RAW.ts'

const TIEMPO_WINDOWS_MS = 30_000

/** Hands the bytes to the Windows spooler as they are, past the printer's driver. */
export async function imprimirWindows(nombre: string, datos: Uint8Array, equipo: Equipo): Promise<void> {
  if (equipo.plataforma !== 'win32') {
    throw new Error('Las impresoras instaladas solo se usan en Windows.')
  }
  // Each job gets a folder and a script of its own: another program could have changed files that lie around.
  const carpeta = await mkdtemp(join(tmpdir(), 'tavrix-caja-'))
  try {
    const guion = join(carpeta, 'imprimir-raw.ps1')
    const ticket = join(carpeta, 'ticket.bin')
    // Without the byte order mark, Windows reads the script's accents in the code page of the country.
    await writeFile(guion, `\uFEFF${SCRIPT_RAW}`, { flag: 'wx' })
    await writeFile(ticket, datos, { flag: 'wx' })

    const salida = await equipo.ejecutar(
      'powershell.exe',
      [
        ...['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-WindowStyle', 'Hidden'],
        ...['-File', guion, '-Impresora', nombre, '-Archivo', ticket],
      ],
      { limiteMs: TIEMPO_WINDOWS_MS },
    )
    if (salida.bien) return
    const detalle = (primerRenglon(salida.errores) ?? salida.causa).replaceAll(carpeta + sep, '')
    throw new Error(`No se pudo imprimir en "${nombre}": ${detalle}`)
  } finally {
    // The ticket is out, or not; what stays in the system's temp folder changes nothing about it.
    rm(carpeta, { recursive: true, force: true }).catch(() => {})
  }
}

/** The error itself: PowerShell adds lines that tell where in the script it happened. */
function primerRenglon(errores: string): string | undefined {
  return errores
    .split('\n')
    .map((renglon) => renglon.trim())
    .find((renglon) => renglon !== '' && !renglon.startsWith('At ') && !renglon.startsWith('+'))
}
