/*
 * Fills the first-branch step with a placeholder; its one button moves on through onSaltar and
 * nothing is recorded.
 */
import type { ContactoEmpresa } from '@/core/empresa/Empresa.ts'
import type { PantallaDePaso } from '@/platform/onboarding/PantallaDePaso.ts'
import { PasoPorVenir } from '@/platform/onboarding/PasoPorVenir.tsx'

export function PasoSucursal({ onSaltar }: PantallaDePaso & { readonly contact: ContactoEmpresa }) {
  return <PasoPorVenir titulo="Tu primera sucursal" onSaltar={onSaltar} />
}
