import { useEffect } from 'react'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { porEnviar, porRegistrar } from '@/pos/cola/consultasCola.ts'
import { dondeFaltaDeOtros } from '@/pos/cola/deOtros.ts'
import { despertarGestores, obtenerGestor } from '@/pos/cola/obtenerGestor.ts'
import { Cargando } from '@/ui/Cargando.tsx'

const ENTRE_VUELTAS_MS = 3_000

/**
 * Sends what was sold without network, and closes itself. Nobody sees it: the cash-register app opens it on what a second
 * window has left behind.
 */
export default function PorSubir() {
  const userId = useAuth().user?.id
  useEffect(() => {
    if (!userId) return
    const subir = async () => {
      const gestores = await despertarGestores(userId)
      await Promise.all(gestores.map((gestor) => gestor.sincronizar()))
      const falta = gestores.some(({ cola }) => cola.ops.some((op) => porEnviar(op) || porRegistrar(op)))
      // Somebody else may have sold in that window before. Only that person can send it: until the managers are told, there
      // is something to come back for.
      const deOtros = await dondeFaltaDeOtros(userId)
      for (const sucursal of deOtros) obtenerGestor(userId, sucursal)
      if (!falta && deOtros.length === 0) window.close()
    }
    const mirar = () => void subir().catch((causa) => console.error('[cola] no se pudo subir', causa))
    mirar()
    const vueltas = setInterval(mirar, ENTRE_VUELTAS_MS)
    return () => clearInterval(vueltas)
  }, [userId])
  return <Cargando>Subiendo lo que se vendió sin internet…</Cargando>
}
