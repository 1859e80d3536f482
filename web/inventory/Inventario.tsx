import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Inventario() {
  return (
    <Layout>
      <PantallaProxima titulo="Inventario" />
    </Layout>
  )
}
