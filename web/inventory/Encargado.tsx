import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Encargado() {
  return (
    <Layout>
      <PantallaProxima titulo="Panel del encargado" />
    </Layout>
  )
}
