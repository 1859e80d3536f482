import { useEffect, useState } from 'react'
import { validarSubdominio } from '@/core/dominio/subdominio.ts'
import { revisarDireccion, type VeredictoDireccion } from '@/platform/signup/backendDelAlta.ts'

/** Whether an address can be had. `disponible` is null while nobody knows. */
export interface EstadoSlug extends Omit<VeredictoDireccion, 'disponible'> {
  readonly revisando: boolean
  readonly disponible: boolean | null
}

const SIN_DECIDIR: EstadoSlug = { revisando: false, disponible: null, motivo: null, sugerencias: [] }
/** Long enough for the next letter to come first. */
const PAUSA_MS = 350

/** Checks the address while it is typed. `revisar` asks once more, as after a moment without network. */
export function useDireccionWeb(slug: string, nombre: string) {
  const [estado, setEstado] = useState(SIN_DECIDIR)
  const [vez, setVez] = useState(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: `vez` asks again for the same address
  useEffect(() => {
    if (!slug) {
      setEstado(SIN_DECIDIR)
      return
    }
    const motivo = validarSubdominio(slug)
    setEstado((previo) =>
      motivo ? { ...SIN_DECIDIR, disponible: false, motivo } : { ...previo, revisando: true },
    )
    let vigente = true
    const espera = setTimeout(async () => {
      const veredicto = await revisarDireccion(slug, nombre)
      // Somebody types on, and this answer is about another address.
      if (vigente) setEstado({ ...SIN_DECIDIR, motivo, ...veredicto })
    }, PAUSA_MS)
    return () => {
      vigente = false
      clearTimeout(espera)
    }
  }, [slug, nombre, vez])

  return { estado, fijar: setEstado, revisar: () => setVez((veces) => veces + 1) }
}
