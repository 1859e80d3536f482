import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function MenuAdmin() {
  return (
    <Layout>
      <PantallaProxima titulo="Menú y promociones" />
    </Layout>
  )
}
