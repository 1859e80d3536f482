import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordar } from '@/core/local/memoriaDeEquipo.ts'

const CLAVE = claveAlmacenamiento('guia-vista')

/** Whether somebody has begun a guide on this device; also where it cannot tell, so as not to ask again and again. */
export function guiaVista(): boolean {
  try {
    return localStorage.getItem(CLAVE) !== null
  } catch {
    return true
  }
}

export function marcarGuiaVista(): void {
  recordar(CLAVE, '1')
}
