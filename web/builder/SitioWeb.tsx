import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function SitioWeb() {
  return (
    <Layout>
      <PantallaProxima titulo="Sitio web" />
    </Layout>
  )
}
