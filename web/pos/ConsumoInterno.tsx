import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function ConsumoInterno() {
  return (
    <Layout>
      <PantallaProxima titulo="Comida y cortesías" />
    </Layout>
  )
}
