import { useCallback, useEffect, useRef, useState } from 'react'
import { useAlDia } from '@/core/conexion/useAlDia.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { cargarEmpresaDeUsuario } from '@/core/empresa/proveedor/cargarEmpresaDeUsuario.ts'
import type { EmpresaPropia } from '@/core/empresa/proveedor/empresaDeLaPagina.ts'
import type { ResumenSesion } from '@/core/sesion/EstadoSesion.ts'

/** The restaurant of the signed-in person, and the way to load it again. */
export function useEmpresaPropia(sesion: ResumenSesion): [EmpresaPropia | null, () => Promise<void>] {
  const { companyId, sinConexion } = sesion
  const userId = sesion.user?.id
  const [propia, setPropia] = useState<EmpresaPropia | null>(null)
  const ultimaCarga = useRef(0)

  const cargar = useCallback(async () => {
    const estaCarga = ++ultimaCarga.current
    if (!companyId || !userId) return
    const empresa = await cargarEmpresaDeUsuario(companyId, userId, sinConexion)
    // A late answer about the person who was signed in before would put another restaurant's name on this one's
    // tickets.
    if (estaCarga !== ultimaCarga.current) return
    setPropia((previa) => {
      const nueva = {
        companyId,
        empresa: empresa ?? (previa?.companyId === companyId ? previa.empresa : null),
      }
      // The same object: every screen would be drawn again for nothing.
      return JSON.stringify(nueva) === JSON.stringify(previa) ? previa : nueva
    })
  }, [companyId, userId, sinConexion])
  useEffect(() => void cargar(), [cargar])
  // A till prints its tickets as they were designed when it read the restaurant last.
  useAlDia(cargar, { oculta: true })
  useReintento(companyId !== null && propia?.companyId === companyId && !propia.empresa, cargar)
  return [propia, cargar]
}
