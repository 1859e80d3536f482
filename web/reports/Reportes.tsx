import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Reportes() {
  return (
    <Layout>
      <PantallaProxima titulo="Reportes" />
    </Layout>
  )
}
