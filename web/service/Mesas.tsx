import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Mesas() {
  return (
    <Layout>
      <PantallaProxima titulo="Mesas" />
    </Layout>
  )
}
