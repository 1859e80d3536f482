import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Contabilidad() {
  return (
    <Layout>
      <PantallaProxima titulo="Contabilidad" />
    </Layout>
  )
}
