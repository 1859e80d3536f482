import { type Ejecutar, ejecutar } from '../sistema/ejecutar.ts'
import { comillaPs, conGuion } from '../sistema/powershell.ts'

/** The limit of the examination: an installer is large and a till is slow, but nobody waits for this. */
const LIMITE_MS = 5 * 60_000

/**
 * Null once Windows has proven that one of the publishers signed the installer, else why not. What cannot be examined
 * is refused: whoever gets hold of the download folder could otherwise choose what runs at the till.
 */
export async function comprobarFirma(
  editores: readonly string[],
  instalador: string,
  correr: Ejecutar = ejecutar,
): Promise<string | null> {
  const guion = [
    "$ErrorActionPreference = 'Stop'",
    // Whoever opened the register may have passed on another PowerShell's modules, which do not load in this one.
    '$env:PSModulePath = "$PSHOME\\Modules"',
    `$firma = Get-AuthenticodeSignature -LiteralPath ${comillaPs(instalador)}`,
    "if ($firma.Status -ne 'Valid') { exit 1 }",
    `$editores = @(${editores.map(comillaPs).join(', ')})`,
    "if ($editores -cnotcontains $firma.SignerCertificate.GetNameInfo('SimpleName', $false)) { exit 1 }",
    'exit 0',
  ].join('\r\n')
  const salida = await correr('powershell.exe', conGuion(guion), { limiteMs: LIMITE_MS })
  return salida.bien ? null : salida.causa
}
