import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'
import { enviarSms } from '../_comun/sms.ts'

// Texts a member the code with which their balance may be used at the till. The cashier learns only where it went.
servir(async (peticion) => {
  const { accion, customer_id = null } = await leerCuerpo(peticion)
  if (accion !== 'enviar_codigo') throw new Rechazo('No se reconoce la acción')
  await respuestaDe(comoQuienLlama(peticion).rpc('club_pedir_codigo', { p_customer: customer_id }))
  const { company_id, telefono, restaurante, codigo } = await respuestaDe<
    Record<'company_id' | 'telefono' | 'restaurante', string> & { readonly codigo?: string }
  >(comoServicio().rpc('club_codigo_por_sms', { p_customer: customer_id }))
  // It was sent a moment ago.
  if (!codigo) return { termina_en: telefono.slice(-4) }
  await enviarSms({
    empresa: company_id,
    para: telefono,
    texto: `${codigo} es tu código para usar tu saldo en ${restaurante}. Dilo solo en caja; vale 10 minutos.`,
  }).catch(async (causa) => {
    await respuestaDe(comoServicio().rpc('club_sin_enviar', { p_company: company_id, p_telefono: telefono }))
    throw causa
  })
  return { termina_en: telefono.slice(-4) }
})
