import type { FormaImpresora } from '@/printing/FormaImpresora.ts'
import { hostRedValido, PREFIJO_RED, PUERTO_RAW, puertoRedValido } from '@/printing/leerDestinoRed.ts'

/** What is missing before this printer can be saved; null when nothing is. */
export function validarImpresora({ tipo, host, puerto, nombre }: FormaImpresora): string | null {
  if (tipo === 'red' && !hostRedValido(host)) {
    return 'Escribe la IP de la impresora en tu red, por ejemplo 192.168.1.50'
  }
  if (tipo === 'red' && !puertoRedValido(puerto)) {
    return `El puerto va de ${PUERTO_RAW} a 9109 (casi siempre ${PUERTO_RAW})`
  }
  return tipo === 'local' && !nombre.trim() ? 'Elige la impresora instalada en esta computadora' : null
}

/** Where the chosen printer is reached; null while it cannot be. */
export function destinoDeEditor(forma: FormaImpresora): string | null {
  if (!forma.tipo || validarImpresora(forma)) return null
  return forma.tipo === 'red' ? `${PREFIJO_RED}${forma.host.trim()}:${forma.puerto}` : forma.nombre.trim()
}
