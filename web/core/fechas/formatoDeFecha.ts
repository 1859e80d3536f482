const formatos = new Map<string, Intl.DateTimeFormat>()

/** Kept, because making a formatter takes a hundred times longer than using it and a list shows hundreds of dates. */
export function formatoDeFecha(locale: string, opciones: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const clave = `${locale} ${JSON.stringify(opciones)}`
  const guardado = formatos.get(clave) ?? new Intl.DateTimeFormat(locale, opciones)
  formatos.set(clave, guardado)
  return guardado
}
