/*
 * Gives the browser profile one lasting id, made when first asked for and read back on later
 * pages.
 */
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'

const CLAVE = claveAlmacenamiento('device-id')

/**
 * Keeps the id steady while the page is open, even if storage loses it.
 */
let idDeLaPagina: string | null = null

/** Each browser profile is a device. */
export function idDispositivo(): string {
  idDeLaPagina ??= leerOCrearId()
  return idDeLaPagina
}

function leerOCrearId(): string {
  const guardado = recordado(CLAVE)
  if (guardado) return guardado
  const nuevo = nuevoUuid()
  recordar(CLAVE, nuevo)
  return nuevo
}
