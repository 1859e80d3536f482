/*
 * Answers a GET with a certificate check and routes any other request by its `accion`. The
 * database names the company from the caller's own request, not from the body, and each change to
 * a domain carries that id. Changes end by reading the list anew.
 */
import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'
import { conCertificado } from './conCertificado.ts'
import { leerHost } from './leerHost.ts'
import { listarDominios } from './listarDominios.ts'
import { agregarDominio, revisarDominio } from './revisarDominio.ts'
import { revisarPendientes } from './revisarPendientes.ts'

// Connects a restaurant's own domains for its administration. Every action answers with all of them.
servir(async (peticion) => {
  if (peticion.method === 'GET') return conCertificado(new URL(peticion.url).searchParams.get('domain'))
  const { accion, host: escrito } = await leerCuerpo(peticion)
  if (accion === 'vigilar') return revisarPendientes()
  const empresa = await respuestaDe<string>(comoQuienLlama(peticion).rpc('integraciones_permitir'))
  // Comes before `leerHost`, which would refuse a request without a host.
  if (accion === 'listar') return listarDominios(empresa)
  const host = leerHost(escrito)
  switch (accion) {
    case 'agregar': {
      const convertido = await agregarDominio(empresa, host)
      // A falsy `convertido` adds no key.
      return { ...(await listarDominios(empresa)), ...(convertido && { convertido }) }
    }
    case 'revisar':
      await revisarDominio(empresa, host)
      break
    case 'principal':
      await respuestaDe(comoServicio().rpc('dominio_hacer_principal', { p_company: empresa, p_host: host }))
      break
    case 'quitar':
      // The company filter keeps this to the restaurant's own rows; a host that matches none
      // deletes nothing.
      await respuestaDe(
        comoServicio().from('company_domains').delete().eq('company_id', empresa).eq('host', host),
      )
      break
    default:
      throw new Rechazo('No se reconoce la acción')
  }
  return listarDominios(empresa)
})
