import { ProximaSinMarco } from '@/core/pantalla/ProximaSinMarco.tsx'

export default function PlataformaApp() {
  return <ProximaSinMarco titulo="Plataforma" />
}
