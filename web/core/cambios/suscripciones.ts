/** What a channel listens for, in the words of the change feed. */
export interface Suscripcion {
  event: '*' | 'DELETE'
  schema: 'public'
  table: string
  filter?: string
}

export function filtroSucursal(id: string | null | undefined): string | null {
  return id ? `branch_id=eq.${id}` : null
}

export function filtroEmpresa(id: string | null | undefined): string | null {
  return id ? `company_id=eq.${id}` : null
}

/** A deleted row matches no filter, so a filtered screen also listens for `borradosDeTabla`. */
export function cambiosDeTabla(tabla: string, filtro?: string | null): Suscripcion {
  return { event: '*', schema: 'public', table: tabla, ...(filtro && { filter: filtro }) }
}

export function borradosDeTabla(tabla: string): Suscripcion {
  return { event: 'DELETE', schema: 'public', table: tabla }
}
