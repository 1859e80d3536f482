import { SeccionProxima } from '@/core/pantalla/SeccionProxima.tsx'

export default function ConciliacionTarjeta() {
  return <SeccionProxima />
}
