import { useEffect } from 'react'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { porEnviar, porRegistrar } from '@/pos/cola/consultasCola.ts'
import { despertarGestores } from '@/pos/cola/obtenerGestor.ts'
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
      if (!falta) window.close()
    }
    const mirar = () => void subir().catch((causa) => console.error('[cola] no se pudo subir', causa))
    mirar()
    const vueltas = setInterval(mirar, ENTRE_VUELTAS_MS)
    return () => clearInterval(vueltas)
  }, [userId])
  return <Cargando>Subiendo lo que se vendió sin internet…</Cargando>
}
