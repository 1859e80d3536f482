import { type ComponentType, useEffect, useState } from 'react'

/** By then a visitor's phone has drawn the page, and can load what only some ask for. */
const ESPERA_MS = 1_500

/** Brings the guide after the page itself. Without its code the site is whole. */
export function GuiaAlRato() {
  const [Guia, setGuia] = useState<ComponentType | null>(null)
  useEffect(() => {
    const reloj = setTimeout(() => {
      import('@/site/guia/GuiaInteractiva.tsx').then(
        ({ GuiaInteractiva }) => setGuia(() => GuiaInteractiva),
        () => {},
      )
    }, ESPERA_MS)
    return () => clearTimeout(reloj)
  }, [])
  return Guia && <Guia />
}
