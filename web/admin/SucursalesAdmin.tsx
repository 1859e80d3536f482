import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function SucursalesAdmin() {
  return (
    <Layout>
      <PantallaProxima titulo="Sucursales" />
    </Layout>
  )
}
