import { useCallback, useEffect, useState } from 'react'
import { conectarQz } from '@/printing/transporte/conexionImpresion.ts'
import { listarImpresoras } from '@/printing/transporte/listarImpresoras.ts'

const ENTRE_REVISIONES_MS = 60_000

interface ImpresionDeEquipo {
  /** Whether this computer prints; null until somebody has looked. */
  readonly imprime: boolean | null
  /** The printers installed on this computer; null while none are known. */
  readonly locales: ReadonlySet<string> | null
}

/** Follows whether this computer can print, for as long as it matters. */
export function useImpresionDeEquipo(activo: boolean) {
  const [impresion, setImpresion] = useState<ImpresionDeEquipo>({ imprime: null, locales: null })

  const revisar = useCallback(async (): Promise<boolean> => {
    const imprime = await conectarQz()
    const nombres = imprime ? await listarImpresoras() : []
    setImpresion((antes) => {
      // The same printers stay the same set, so that nothing starts anew because of them.
      const iguales =
        nombres.length === (antes.locales?.size ?? 0) && nombres.every((n) => antes.locales?.has(n))
      if (iguales && imprime === antes.imprime) return antes
      return { imprime, locales: iguales ? antes.locales : nombres.length > 0 ? new Set(nombres) : null }
    })
    return imprime
  }, [])

  useEffect(() => {
    if (!activo) return
    void revisar()
    const ronda = setInterval(revisar, ENTRE_REVISIONES_MS)
    return () => clearInterval(ronda)
  }, [activo, revisar])

  return { ...impresion, revisar }
}
