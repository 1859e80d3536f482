import { SeccionProxima } from '@/core/pantalla/SeccionProxima.tsx'

export default function ConciliacionTerminal() {
  return <SeccionProxima />
}
