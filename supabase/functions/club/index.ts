import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { leerCuerpo, Rechazo, servir, sesionTerminada } from '../_comun/servir.ts'
import { enviarSms } from '../_comun/sms.ts'

// Texts a member the code with which their balance may be used at the till. The cashier learns only where it went.
servir(async (peticion) => {
  const { accion, customer_id = null } = await leerCuerpo(peticion)
  if (accion !== 'enviar_codigo') throw new Rechazo('No se reconoce la acción')
  const { error: rechazo, status } = await comoQuienLlama(peticion).rpc('club_pedir_codigo', {
    p_customer: customer_id,
  })
  if (rechazo?.code === 'P0001') throw new Rechazo(rechazo.message)
  if (status === 401) throw sesionTerminada
  if (rechazo) throw rechazo

  const { data, error } = await comoServicio().rpc('club_codigo_por_sms', { p_customer: customer_id })
  if (error?.code === 'P0001') throw new Rechazo(error.message)
  if (error) throw error
  const { telefono, restaurante, codigo } = data as Record<'telefono' | 'restaurante' | 'codigo', string>
  // Without accents, each of which would make it two messages to pay for.
  await enviarSms({
    para: telefono,
    texto: `${codigo} es tu clave para usar tu saldo en ${restaurante}. Dila solo en caja; vale 10 minutos.`,
  })
  return { termina_en: telefono.slice(-4) }
})
