import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Bodega() {
  return (
    <Layout>
      <PantallaProxima titulo="Bodega" />
    </Layout>
  )
}
