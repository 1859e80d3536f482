import { useQuery } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'

/** An address as the map writes it, with its place. */
export interface Lugar {
  readonly address: string
  readonly latitude: number
  readonly longitude: number
}

const NINGUNO: readonly Lugar[] = []
const LARGO_MINIMO = 8
/** Each question may cost the restaurant money. */
const PAUSA_MS = 500

let hayServicio = true

/** Places that go on as the text begins, once somebody pauses while he types. None where no service for them is set. */
export function useLugares(texto: string): readonly Lugar[] {
  const [primero] = useState(texto)
  const [buscado, setBuscado] = useState('')
  useEffect(() => {
    const reloj = setTimeout(() => setBuscado(texto.trim()), PAUSA_MS)
    return () => clearTimeout(reloj)
  }, [texto])
  const { data } = useQuery({
    queryKey: ['lugares', idEmpresaActual(), buscado],
    queryFn: async () => {
      const { lugares } = await llamarApiPublica<{ lugares: readonly Lugar[] }>('sugerir', {
        method: 'POST',
        body: { address: buscado },
      })
      hayServicio = lugares !== undefined
      return lugares ?? NINGUNO
    },
    enabled: hayServicio && buscado.length >= LARGO_MINIMO && buscado !== primero.trim(),
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
  })
  return data ?? NINGUNO
}
