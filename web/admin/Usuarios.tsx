import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Usuarios() {
  return (
    <Layout>
      <PantallaProxima titulo="Colaboradores" />
    </Layout>
  )
}
