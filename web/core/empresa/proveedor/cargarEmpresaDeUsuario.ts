/*
 * Reads a staff member's restaurant from the backend, with the copy in the offline permit to fall
 * back on. A successful read renews that copy for the next time.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { clasificarRespuesta } from '@/core/conexion/clasificarRespuesta.ts'
import { limiteSegunCopia } from '@/core/conexion/limiteDeEspera.ts'
import { actualizarEmpresaEnPermiso } from '@/core/conexion/permisoGuardado.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { empresaDelPermiso } from '@/core/empresa/proveedor/empresaDelPermiso.ts'
import { normalizarEmpresa } from '@/core/empresa/proveedor/normalizarEmpresa.ts'

/**
 * Leaves out `ofrece` and `public_integrations`, which `normalizarEmpresa` therefore sets to null
 * here.
 */
const COLUMNAS = 'id,slug,name,status,timezone,currency,locale,country,tax_rate,branding,contact'

/** The restaurant that a staff member belongs to; null when it cannot be read. */
export async function cargarEmpresaDeUsuario(
  companyId: string,
  userId: string,
  sinConexion: boolean,
): Promise<Empresa | null> {
  // Read before the request, because the time limit depends on whether there is a copy.
  const recordada = empresaDelPermiso(userId, companyId)
  if (sinConexion) return recordada

  const respuesta = await clienteBackend
    .from('companies')
    .select(COLUMNAS)
    .eq('id', companyId)
    .abortSignal(limiteSegunCopia(recordada !== null))
    .maybeSingle()
  if (respuesta.error) console.warn('[tenant] no se pudo leer la empresa', respuesta.error.message)
  switch (clasificarRespuesta(respuesta)) {
    case 'sinRed':
    case 'rechazada':
      return recordada
    // An answer outranks the copy: if it holds no row, the result is null and the permit stays as
    // it was.
    case 'contestada': {
      const empresa = normalizarEmpresa(respuesta.data)
      if (empresa) actualizarEmpresaEnPermiso(empresa)
      return empresa
    }
  }
}
