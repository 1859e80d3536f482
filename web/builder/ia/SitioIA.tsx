import { ConstructorSitioIA } from '@/builder/ia/ConstructorSitioIA.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/** Makes a restaurant's site out of what the restaurant has already. */
export default function SitioIA() {
  const { role } = useAuth()
  if (role === 'admin' || role === 'co_admin') return <ConstructorSitioIA />
  return <Tarjeta>Solo el administrador del restaurante puede crear el sitio con IA.</Tarjeta>
}
