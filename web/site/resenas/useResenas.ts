/*
 * Invokes `google-reviews` once per mount and keeps what `leerResenas` makes of the answer. The
 * result is null until then, and stays null if the call rejects.
 */
import { useEffect, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { parametrosEmpresa } from '@/core/empresa/parametrosEmpresa.ts'
import { leerResenas, type Resenas } from '@/site/resenas/leerResenas.ts'

/** The restaurant's reviews, asked for once; a page without them is whole. */
export function useResenas(): Resenas | null {
  const [resenas, setResenas] = useState<Resenas | null>(null)
  useEffect(() => {
    const salida = new AbortController()
    clienteBackend.functions
      .invoke('google-reviews', { body: parametrosEmpresa(), signal: salida.signal })
      .then(({ data }) => {
        if (!salida.signal.aborted) setResenas(leerResenas(data))
      })
      .catch(() => {})
    // Leaving the page aborts the request, and the check above drops an answer that still arrives.
    return () => salida.abort()
  }, [])
  return resenas
}
