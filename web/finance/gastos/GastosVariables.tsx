import { SeccionProxima } from '@/core/pantalla/SeccionProxima.tsx'

export default function GastosVariables() {
  return <SeccionProxima />
}
