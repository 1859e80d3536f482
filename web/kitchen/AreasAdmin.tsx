import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function AreasAdmin() {
  return (
    <Layout>
      <PantallaProxima titulo="Áreas de preparación" />
    </Layout>
  )
}
