import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function PushPromos() {
  return (
    <Layout>
      <PantallaProxima titulo="Campañas" />
    </Layout>
  )
}
