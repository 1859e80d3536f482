import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Clientes() {
  return (
    <Layout>
      <PantallaProxima titulo="Clientes" />
    </Layout>
  )
}
