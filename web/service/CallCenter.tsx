import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function CallCenter() {
  return (
    <Layout>
      <PantallaProxima titulo="Pedidos por teléfono" />
    </Layout>
  )
}
