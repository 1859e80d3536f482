import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { enlaceSeguro } from '@/core/enlaces/enlaceSeguro.ts'
import { isNative } from '@/core/movil/appMovil.ts'
import { recordarTokenPush, tokenPush } from '@/core/sesion/avisosDelTelefono.ts'

interface Destinatario {
  readonly customerId: string | null
  /** The branch that he orders from. */
  readonly branchId: string | null
}

let destinatario: Destinatario = { customerId: null, branchId: null }
let oyendo = false

/** Has the restaurant's notices reach this phone. Only the phone app has any. */
export async function registerPush(nuevo: Destinatario): Promise<void> {
  if (!isNative) return
  const { avisos, plataforma } = await import('@/core/movil/complementos.ts')
  destinatario = nuevo

  async function anotar(token: string): Promise<void> {
    recordarTokenPush(token)
    const { data } = await clienteBackend.auth.getUser()
    if (!data.user) return
    await clienteBackend
      .rpc('registrar_dispositivo', {
        p_token: token,
        p_platform: plataforma === 'ios' ? 'ios' : 'android',
        p_company: idEmpresaActual() ?? '',
        p_customer: destinatario.customerId as string,
        p_branch: destinatario.branchId as string,
      })
      .throwOnError()
  }

  if (!oyendo) {
    oyendo = true
    await avisos.addListener('registration', ({ value }) => {
      anotar(value).catch((causa: unknown) => console.error('push upsert error', causa))
    })
    await avisos.addListener('registrationError', (causa) => console.error('push registration error', causa))
    await avisos.addListener('pushNotificationActionPerformed', ({ notification }) => {
      const destino = enlaceSeguro(notification.data?.url, { relativas: true })
      if (destino) window.location.assign(destino)
    })
  }

  let { receive } = await avisos.checkPermissions()
  if (receive === 'prompt' || receive === 'prompt-with-rationale') {
    receive = (await avisos.requestPermissions()).receive
  }
  if (receive !== 'granted') return
  await avisos.register()
  const token = tokenPush()
  // The phone tells its name again by itself; this one only makes it sooner known whose it is now.
  if (token) await anotar(token).catch(() => {})
}
