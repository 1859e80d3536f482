import { readFileSync } from 'node:fs'
import { join } from 'node:path'

/** Whose certificate QZ Tray trusts: this register's, another one, or none. */
export type EstadoOverride = 'instalado' | 'otro' | 'ninguno'

/** QZ Tray accepts without a question what is signed under the certificate in this file of its folder. */
export const ARCHIVO_OVERRIDE = 'override.crt'

export function estadoOverride(carpeta: string, certPem: string): EstadoOverride {
  try {
    const actual = readFileSync(join(carpeta, ARCHIVO_OVERRIDE), 'utf8')
    return sinEspacios(actual) === sinEspacios(certPem) ? 'instalado' : 'otro'
  } catch {
    return 'ninguno'
  }
}

const sinEspacios = (texto: string): string => texto.replace(/\s/g, '')
