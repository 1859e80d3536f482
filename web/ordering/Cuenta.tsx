import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Cuenta({ mode }: { readonly mode: 'login' | 'register' }) {
  return <PantallaProxima titulo={mode === 'login' ? 'Entra a tu cuenta' : 'Crea tu cuenta'} />
}
