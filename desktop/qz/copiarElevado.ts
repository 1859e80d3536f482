import { join } from 'node:path'
import type { Ejecutar } from '../sistema/ejecutar.ts'
import { comillaPs, conGuion } from '../sistema/powershell.ts'
import { ARCHIVO_OVERRIDE, estadoOverride } from './estadoOverride.ts'

/** What Windows itself answers when somebody refuses the administrator's rights. */
const CANCELADO = 1223

interface Copia {
  /** QZ Tray's folder. */
  readonly carpeta: string
  readonly certPem: string
}

/**
 * Puts the certificate where QZ Tray trusts it, for which Windows asks the person once. The administrator runs only
 * what stands in the command itself: a file could be exchanged while the question is on the screen.
 */
export async function copiarElevado({ carpeta, certPem }: Copia, ejecutar: Ejecutar): Promise<boolean> {
  if (!pemSeguro(certPem)) return false
  const copia = guionDeCopia(join(carpeta, ARCHIVO_OVERRIDE), certPem)
  const { bien } = await ejecutar('powershell.exe', conGuion(guionDeAscenso(copia)))
  return bien && estadoOverride(carpeta, certPem) === 'instalado'
}

function guionDeCopia(destino: string, certPem: string): string {
  return [
    "$ErrorActionPreference = 'Stop'",
    `$destino = ${comillaPs(destino)}`,
    'if ([System.IO.File]::Exists($destino)) {',
    "  $respaldo = $destino + '.respaldo-' + (Get-Date -Format 'yyyyMMddHHmmss')",
    '  [System.IO.File]::Copy($destino, $respaldo, $true)',
    '}',
    `$certificado = ${comillaPs(certPem)}`,
    '[System.IO.File]::WriteAllText($destino, $certificado, (New-Object System.Text.UTF8Encoding $false))',
    'exit 0',
  ].join('\r\n')
}

function guionDeAscenso(copia: string): string {
  return [
    "$ErrorActionPreference = 'Stop'",
    `$argumentos = ${conGuion(copia).map(comillaPs).join(', ')}`,
    'try {',
    "  $proceso = Start-Process 'powershell.exe' $argumentos -Verb RunAs -WindowStyle Hidden -Wait -PassThru",
    '} catch {',
    `  exit ${CANCELADO}`,
    '}',
    'exit $proceso.ExitCode',
  ].join('\r\n')
}

export const pemSeguro = (texto: string): boolean => /^[A-Za-z\d+/=\r\n -]+$/.test(texto)
