import { enAppNativa } from '@/core/direccion/enAppNativa.ts'
import { normalizarTenant } from '@/core/direccion/normalizarTenant.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'

const CLAVE = claveAlmacenamiento('native-tenant')

/** The restaurant that the phone app was last opened for. */
export function leerTenantNativo(): string | null {
  return recordado(CLAVE)
}

export function guardarTenantNativo(tenant: string): void {
  recordar(CLAVE, tenant)
}

/** The restaurant of the phone app; none in a browser. */
export function tenantNativo(): string | null {
  if (!enAppNativa()) return null
  const pedido = normalizarTenant(new URLSearchParams(window.location.search).get('tenant'))
  if (pedido) guardarTenantNativo(pedido)
  return pedido ?? leerTenantNativo()
}
