import { SeccionProxima } from '@/core/pantalla/SeccionProxima.tsx'

export default function ListaNominas() {
  return <SeccionProxima />
}
