/** The locale or time zone if this device can use it. */
type Reconocer = (ajuste: string | null | undefined) => string | null

/**
 * Formatters throw on a name they do not know, and an old tablet lacks the newer time zones: one such setting
 * would take down every screen that shows a date or a price.
 */
function recordar(probar: (ajuste: string) => unknown): Reconocer {
  const vistos = new Map<string, boolean>()
  return (ajuste) => {
    if (!ajuste) return null
    let sirve = vistos.get(ajuste)
    if (sirve === undefined) {
      try {
        probar(ajuste)
        sirve = true
      } catch {
        sirve = false
      }
      vistos.set(ajuste, sirve)
    }
    return sirve ? ajuste : null
  }
}

export const localeReconocido = recordar((locale) => new Intl.NumberFormat(locale))
export const zonaReconocida = recordar((zona) => new Intl.DateTimeFormat('es-MX', { timeZone: zona }))
