import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Dashboard() {
  return (
    <Layout>
      <PantallaProxima titulo="Inicio" />
    </Layout>
  )
}
