import { seOfrece } from '@/core/empresa/seOfrece.ts'

/** "a domicilio o para recoger", as far as the site takes orders; empty where it takes none. */
export function modosDePedir(): string {
  const modos = [
    ...(seOfrece('domicilio') ? ['a domicilio'] : []),
    ...(seOfrece('recoger') ? ['para recoger'] : []),
  ]
  return modos.join(' o ')
}

/**
 * How one gets food here, as far as it is true: `deAmbosModos` where orders are brought and picked up, and usual words where
 * the site takes them in one way alone, or none. `sucursal` is the identifier of a branch.
 */
export function comoSePide(deAmbosModos: string, sucursal?: string): string {
  const paraRecoger = seOfrece('recoger', sucursal)
  if (!seOfrece('domicilio', sucursal)) {
    return paraRecoger ? 'pide en línea y recoge en sucursal' : 'ven a visitarnos'
  }
  return paraRecoger ? deAmbosModos : 'pide en línea a domicilio'
}
