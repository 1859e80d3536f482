import { SeccionProxima } from '@/core/pantalla/SeccionProxima.tsx'

export default function AdminInversion() {
  return <SeccionProxima />
}
