import { SeccionProxima } from '@/core/pantalla/SeccionProxima.tsx'

export default function RepartoMes() {
  return <SeccionProxima />
}
