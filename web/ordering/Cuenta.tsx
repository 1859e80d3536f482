import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function Cuenta({ mode }: { readonly mode: 'login' | 'register' }) {
  return <PaginaProxima titulo={mode === 'login' ? 'Entra a tu cuenta' : 'Crea tu cuenta'} />
}
