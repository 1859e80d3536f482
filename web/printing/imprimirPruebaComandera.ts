/*
 * Prints an invented ticket by the same path as real orders, so it meets the same choice of
 * printer, layout and errors. Its second dish has a long name to show where lines break at the
 * given width.
 */
import type { Comanda } from '@/printing/Comanda.ts'
import { imprimirComanda, type ResultadoImpresion } from '@/printing/imprimirComanda.ts'

export function comandaDePrueba(area: string | null = null): Comanda {
  return {
    area,
    folio: 'PRUEBA',
    tipo: 'para_llevar',
    mesa: 'Comandera lista',
    mesero: 'Tavrix',
    creadoEn: new Date().toISOString(),
    items: [
      { cantidad: 1, nombre: 'Prueba de impresion', notas: 'Si lees esto, la comandera funciona' },
      {
        cantidad: 2,
        nombre: 'Renglon largo para revisar que el ancho del papel este bien configurado',
        notas: null,
      },
    ],
  }
}

/** Shows on paper whether a kitchen printer works and how wide it prints. */
export function imprimirPruebaComandera(
  impresora: string | null,
  anchoLinea: number,
  area?: string | null,
): Promise<ResultadoImpresion> {
  // A null `impresora` leaves the choice to `imprimirComanda`; an omitted `area` becomes null.
  return imprimirComanda(comandaDePrueba(area), { impresora, anchoLinea })
}
