import { comoServicio } from '../_comun/backend.ts'
import { reprobarIntegracion } from '../_comun/probarIntegracion.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { direccionDe, leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'
import { sinEsperar } from '../_comun/sinEsperar.ts'
import { enviarSms } from '../_comun/sms.ts'

interface Codigo {
  readonly ok: boolean
  readonly espera?: number
  readonly error?: string
  readonly telefono: string
  /** Missing where the last one was sent a moment ago. */
  readonly codigo?: string
  readonly restaurante: string
}

// Lets somebody prove a number with a code by text message. A refusal comes as an answer: it may tell how long to wait.
servir(async (peticion) => {
  const { accion, company, telefono = '', codigo = '' } = await leerCuerpo(peticion)
  const empresa = company ?? new URL(peticion.url).searchParams.get('company')
  if (typeof empresa !== 'string') throw new Rechazo('No se reconoce el restaurante')
  const backend = comoServicio()
  switch (accion) {
    case 'estado':
      sinEsperar(reprobarIntegracion(empresa, 'labsmobile'))
      sinEsperar(reprobarIntegracion(empresa, 'messagebird'))
      return respuestaDe<object>(backend.rpc('telefono_oferta', { p_company: empresa }))
    case 'verificar':
      return respuestaDe<object>(
        backend.rpc('telefono_probar_codigo', {
          p_company: empresa,
          p_telefono: String(telefono),
          p_codigo: String(codigo),
        }),
      )
    case 'enviar': {
      const nuevo = await respuestaDe<Codigo>(
        backend.rpc('telefono_nuevo_codigo', {
          p_company: empresa,
          p_telefono: String(telefono),
          p_visitante: direccionDe(peticion),
        }),
      )
      if (!nuevo.ok || !nuevo.codigo) return nuevo
      try {
        await enviarSms({
          empresa,
          para: nuevo.telefono,
          // A cashier who asks for it would get the balance and the addresses of whoever is used to telling him codes.
          texto: `${nuevo.codigo} es tu código para confirmar tu celular en ${nuevo.restaurante}. No lo digas a nadie, tampoco en caja. Vale 10 minutos.`,
        })
      } catch (causa) {
        await respuestaDe(
          backend.rpc('telefono_sin_enviar', { p_company: empresa, p_telefono: nuevo.telefono }),
        )
        // The service has just refused the restaurant's account: whoever signs up goes on without a code.
        const { activo } = await respuestaDe<{ readonly activo: boolean }>(
          backend.rpc('telefono_oferta', { p_company: empresa }),
        )
        if (!activo) return { ok: false, activo, error: (causa as Error).message }
        throw causa
      }
      return { ok: true, espera: nuevo.espera }
    }
    default:
      throw new Rechazo('No se reconoce la acción')
  }
})
