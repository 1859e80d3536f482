import { useNavigate } from 'react-router'
import { claveOnboardingOmitido } from '@/core/empresa/claveOnboardingOmitido.ts'
import { ProximaSinMarco } from '@/core/pantalla/ProximaSinMarco.tsx'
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
    <ProximaSinMarco titulo="Primeros pasos">
      <Button onClick={omitir}>Ir al panel</Button>
    </ProximaSinMarco>
  )
}
