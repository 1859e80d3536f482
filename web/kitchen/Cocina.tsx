import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'
import { ProximaSinMarco } from '@/core/pantalla/ProximaSinMarco.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'

export default function Cocina() {
  const { user } = useAuth()
  if (!user) return <ProximaSinMarco titulo="Cocina" />
  return (
    <Layout>
      <PantallaProxima titulo="Cocina" />
    </Layout>
  )
}
