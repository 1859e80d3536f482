import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Caja() {
  return (
    <Layout>
      <PantallaProxima titulo="Caja" />
    </Layout>
  )
}
