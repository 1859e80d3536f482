import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Manuales() {
  return (
    <Layout>
      <PantallaProxima titulo="Manuales" />
    </Layout>
  )
}
