import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Checador() {
  return (
    <Layout>
      <PantallaProxima titulo="Reloj checador" />
    </Layout>
  )
}
