import { useNavigate } from 'react-router'
import { claveOnboardingOmitido } from '@/core/empresa/claveOnboardingOmitido.ts'
import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Button } from '@/ui/Button.tsx'

export default function Bienvenida() {
  const { companyId } = useAuth()
  const navigate = useNavigate()

  function omitir() {
    if (companyId) sessionStorage.setItem(claveOnboardingOmitido(companyId), '1')
    navigate('/pos/dashboard', { replace: true })
  }

  return (
    <main className="grid min-h-dvh place-content-center justify-items-center">
      <PantallaProxima titulo="Primeros pasos" />
      <Button onClick={omitir}>Ir al panel</Button>
    </main>
  )
}
