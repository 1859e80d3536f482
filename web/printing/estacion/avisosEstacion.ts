/*
 * Compares the configured printers with those in `locales` and words a notice for each that is
 * missing or cannot be used here. Area notices come first, in the order of the map, then at most
 * one about the general printer.
 */
import { impresoraUsableAqui } from '@/printing/comandera/impresoraConfig.ts'
import type { ConfigEstacion } from '@/printing/estacion/repartirPorArea.ts'

/** What the person at this till should know about where tickets will come out. */
export function avisosEstacion({ areas, general, locales }: ConfigEstacion): string[] {
  const generalAqui = impresoraUsableAqui(general, locales)
  // `flatMap` keeps a returned text as one notice and drops an empty array, so an area whose
  // printer works here adds nothing.
  const avisos = [...areas.values()].flatMap(({ nombre, impresora }) => {
    if (!impresora) {
      return `${nombre}: sin impresora, usa la general${generalAqui ? '' : ' (que no está en esta computadora)'}`
    }
    return impresoraUsableAqui(impresora, locales)
      ? []
      : `${nombre}: su impresora no está instalada en esta computadora`
  })
  if (!general) avisos.push('Sin impresora general: lo que no tiene área tarda en salir, y en otra impresora')
  else if (!generalAqui) avisos.push('La impresora general no está instalada en esta computadora')
  return avisos
}
