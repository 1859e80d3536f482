/*
 * Gathers signed addresses for file paths: those not asked for yet go out in one request, and the
 * answers are merged into one map. A ref remembers what was asked, so a later list sends only what
 * is new.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'

/** Addresses that show the draft's private files for as long as its screen is open, each asked for once. */
export function useUrlsFirmadas(api: ApiSitioIA, rutas: readonly string[]) {
  const [urls, setUrls] = useState<Readonly<Record<string, string>>>({})
  const pedidas = useRef(new Set<string>())
  // One sorted string in place of an array: the same paths in a new array or another order do not
  // run the effect again.
  const juntas = [...new Set(rutas)].sort().join('|')

  useEffect(() => {
    const nuevas = juntas.split('|').filter((ruta) => ruta && !pedidas.current.has(ruta))
    if (nuevas.length === 0) return
    for (const ruta of nuevas) pedidas.current.add(ruta)
    const olvidar = () => {
      for (const ruta of nuevas) pedidas.current.delete(ruta)
    }
    void api.urlsFirmadas(nuevas).then((llegadas) => {
      if (Object.keys(llegadas).length === 0) olvidar()
      // What is there already wins, so an address registered from the device is not swapped for a
      // signed one.
      setUrls((antes) => ({ ...llegadas, ...antes }))
    }, olvidar)
  }, [api, juntas])

  const registrar = useCallback((ruta: string, url: string) => {
    pedidas.current.add(ruta)
    setUrls((antes) => ({ [ruta]: url, ...antes }))
  }, [])
  const resolver = useCallback((ruta: string) => urls[ruta], [urls])
  return { urls, resolver, registrar }
}
