import { SeccionProxima } from '@/core/pantalla/SeccionProxima.tsx'

export default function ListaGastosFijos() {
  return <SeccionProxima />
}
