import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Inteligencia() {
  return (
    <Layout>
      <PantallaProxima titulo="Inteligencia" />
    </Layout>
  )
}
