import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Configuracion() {
  return (
    <Layout>
      <PantallaProxima titulo="Configuración" />
    </Layout>
  )
}
