import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Repartidor() {
  return (
    <Layout>
      <PantallaProxima titulo="Entregas" />
    </Layout>
  )
}
