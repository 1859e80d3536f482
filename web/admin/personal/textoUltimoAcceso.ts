import type { Acceso } from '@/admin/personal/Colaborador.ts'

const DIA_MS = 86_400_000
const DIAS_HASTA_INACTIVO = 30

/** When somebody last signed in, and whether that is so long ago that he may have left. */
export function textoUltimoAcceso(
  { ultimo }: Pick<Acceso, 'ultimo'>,
  ahora: number,
): { readonly texto: string; readonly inactivo: boolean } {
  if (!ultimo) return { texto: 'Nunca ha entrado', inactivo: true }
  // Never negative: a device whose clock is slow would read "hace -1 días".
  const dias = Math.max(0, Math.floor((ahora - Date.parse(ultimo)) / DIA_MS))
  const texto = dias === 0 ? 'Entró hoy' : dias === 1 ? 'Entró ayer' : `Entró hace ${dias} días`
  return { texto, inactivo: dias > DIAS_HASTA_INACTIVO }
}
