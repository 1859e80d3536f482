import { SeccionProxima } from '@/core/pantalla/SeccionProxima.tsx'

export default function IngresosAdicionales() {
  return <SeccionProxima />
}
