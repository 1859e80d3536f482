import { SeccionProxima } from '@/core/pantalla/SeccionProxima.tsx'

export default function EstadoResultados() {
  return <SeccionProxima />
}
