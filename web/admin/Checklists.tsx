import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Checklists() {
  return (
    <Layout>
      <PantallaProxima titulo="Checklists" />
    </Layout>
  )
}
