import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'

const LARGO_MAXIMO = 30

const clave = () => claveAlmacenamiento('cupon', true)

/** The discount code that the visitor brought along, or nothing. */
export function leerCupon(): string {
  return recordado(clave()) ?? ''
}

/** Keeps a code for the checkout; a text without a letter or digit removes the kept one. */
export function guardarCupon(texto: string): void {
  const cupon = texto
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, LARGO_MAXIMO)
  recordar(clave(), cupon || null)
}

/** Takes the code out of an advertisement's link. */
export function capturarCuponDeUrl(consulta: string): void {
  const cupon = new URLSearchParams(consulta).get('cupon')
  if (cupon) guardarCupon(cupon)
}
