import { Layout } from '@/core/marco/Layout.tsx'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Inversionista() {
  return (
    <Layout>
      <PantallaProxima titulo="Inversionistas" />
    </Layout>
  )
}
