import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { guardarIntegracion } from '../_comun/integraciones.ts'
import { probarIntegracion } from '../_comun/probarIntegracion.ts'
import { leerCambios, leerProveedor } from '../_comun/proveedores.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'
import { cuentaParaCobrar } from '../_comun/tarjetas.ts'
import { llaveDeApi } from './llaveDeApi.ts'

// Changes a restaurant's integrations for its administration. What is secret in them goes in here and never comes out.
servir(async (peticion) => {
  const cuerpo = await leerCuerpo(peticion)
  const empresa = await respuestaDe<string>(comoQuienLlama(peticion).rpc('integraciones_permitir'))
  switch (cuerpo.action) {
    case 'info':
      return {
        plataforma: { stripe_connect: Boolean(Deno.env.get('STRIPE_LLAVE')) },
        webhooks: {
          stripe_propio: `${direccionPublica(peticion)}/functions/v1/stripe-webhook?company=${empresa}`,
        },
      }
    case 'save': {
      const proveedor = leerProveedor(cuerpo.provider)
      const guardada = await guardarIntegracion(empresa, proveedor, leerCambios(proveedor, cuerpo))
      // By this its card says at once that a trial key serves no customer.
      const dePrueba = proveedor === 'stripe' && (await cuentaParaCobrar(empresa))?.dePrueba
      return { integration: dePrueba ? { ...guardada, problema: 'de_prueba' } : guardada }
    }
    case 'test':
      return probarIntegracion(empresa, leerProveedor(cuerpo.provider))
    case 'kitchen_code':
      return { integration: await guardarCodigoDeCocina(empresa, cuerpo) }
    case 'api_key_generate':
    case 'api_key_revoke':
      return llaveDeApi[cuerpo.action](empresa, cuerpo)
    default:
      throw new Rechazo('No se reconoce la acción')
  }
})

/**
 * Where outside services reach the functions. Only a server in the house knows itself by an address without encryption,
 * which leads nowhere from outside; it serves the pages too, so the page that asks has its public one.
 */
function direccionPublica(peticion: Request): string {
  const propia = Deno.env.get('SUPABASE_URL') ?? ''
  return propia.startsWith('https:') ? propia : (peticion.headers.get('origin') ?? propia)
}

async function guardarCodigoDeCocina(
  empresa: string,
  { branch_id, code }: Readonly<Record<string, unknown>>,
): Promise<unknown> {
  const backend = comoServicio()
  await respuestaDe(
    backend.rpc('cocina_guardar_codigo', {
      p_company: empresa,
      p_branch: String(branch_id),
      // Only null takes a code away; one that was forgotten is refused like any other that is none.
      p_codigo: code === null ? null : String(code ?? ''),
    }),
  )
  return respuestaDe(
    backend
      .from('company_integrations')
      .select('provider, enabled, config, secret_hint, updated_at')
      .eq('company_id', empresa)
      .eq('provider', 'kitchen')
      .single(),
  )
}
