import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { clasificarRespuesta } from '@/core/conexion/clasificarRespuesta.ts'
import { limiteSegunCopia } from '@/core/conexion/limiteDeEspera.ts'
import { actualizarEmpresaEnPermiso } from '@/core/conexion/permisoGuardado.ts'
import { claveDeHost } from '@/core/direccion/claveDeHost.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { empresaDelPermisoEnHost } from '@/core/empresa/proveedor/empresaDelPermiso.ts'
import { irASuDominio } from '@/core/empresa/proveedor/irASuDominio.ts'
import { normalizarEmpresa } from '@/core/empresa/proveedor/normalizarEmpresa.ts'

/** What is known of the restaurant that the page's address names. */
export type EmpresaDelHost =
  | { readonly estado: 'buscando' | 'desconocida' | 'sinRespuesta' }
  | { readonly estado: 'encontrada'; readonly empresa: Empresa }

export async function resolverEmpresaPorHost(): Promise<EmpresaDelHost> {
  const clave = claveDeHost()
  if (!clave) return { estado: 'desconocida' }
  const recordada = empresaDelPermisoEnHost(clave)
  if (!navigator.onLine) return sinRespuesta(recordada)

  const respuesta = await clienteBackend
    .rpc('resolve_company', { p_host: clave })
    .abortSignal(limiteSegunCopia(recordada !== null))
  if (respuesta.error) console.warn('[tenant] resolve_company falló', respuesta.error.message)
  switch (clasificarRespuesta(respuesta)) {
    // Only an answer that names no restaurant makes the address unknown.
    case 'sinRed':
    case 'rechazada':
      return sinRespuesta(recordada)
    case 'contestada': {
      const empresa = normalizarEmpresa(respuesta.data)
      if (!empresa) return { estado: 'desconocida' }
      actualizarEmpresaEnPermiso(empresa, clave)
      void irASuDominio((respuesta.data as { readonly domain?: string | null }).domain)
      return { estado: 'encontrada', empresa }
    }
  }
}

function sinRespuesta(recordada: Empresa | null): EmpresaDelHost {
  return recordada ? { estado: 'encontrada', empresa: recordada } : { estado: 'sinRespuesta' }
}
