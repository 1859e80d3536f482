import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'

export default function Cocina() {
  const { user } = useAuth()
  const pantalla = <PantallaProxima titulo="Cocina" />
  return user ? <Layout>{pantalla}</Layout> : pantalla
}
