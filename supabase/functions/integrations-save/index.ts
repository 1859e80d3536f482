import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

// Changes a restaurant's integrations for its administration. What is secret in them goes in here and never comes out.
servir(async (peticion) => {
  const { action, branch_id, code } = await leerCuerpo(peticion)
  const empresa = await respuestaDe<string>(comoQuienLlama(peticion).rpc('integraciones_permitir'))
  if (action !== 'kitchen_code') throw new Rechazo('No se reconoce la acción')
  const backend = comoServicio()
  await respuestaDe(
    backend.rpc('cocina_guardar_codigo', {
      p_company: empresa,
      p_branch: String(branch_id),
      // Only null takes a code away; one that was forgotten is refused like any other that is none.
      p_codigo: code === null ? null : String(code ?? ''),
    }),
  )
  return {
    integration: await respuestaDe(
      backend
        .from('company_integrations')
        .select('provider, enabled, config, secret_hint, updated_at')
        .eq('company_id', empresa)
        .eq('provider', 'kitchen')
        .single(),
    ),
  }
})
