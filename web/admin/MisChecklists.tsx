import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function MisChecklists() {
  return (
    <Layout>
      <PantallaProxima titulo="Mis checklists" />
    </Layout>
  )
}
