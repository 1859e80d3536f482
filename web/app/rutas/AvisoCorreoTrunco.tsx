import { useEffect } from 'react'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { recordado } from '@/core/local/memoriaDeEquipo.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'

/** Tells the administration, wherever it works, of a mail to all customers that a closed page left halfway. */
export function AvisoCorreoTrunco() {
  const { role } = useAuth()
  const { company } = useTenant()
  const escribe = role === 'admin' || role === 'co_admin'
  const empresa = company?.id
  useEffect(() => {
    // What sends mails is loaded only where there is one.
    if (!escribe || !recordado(`correo-masivo-${empresa}`)) return
    import('@/ordering/correo/envioMasivo.ts').then(
      ({ avisarDeTrunco }) => avisarDeTrunco(),
      // The next page tells it.
      () => {},
    )
  }, [escribe, empresa])
  return null
}
