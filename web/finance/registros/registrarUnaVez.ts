import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import type { Database } from '@/core/backend/esquema.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

type Tablas = Database['public']['Tables']
type Registro<Tabla extends 'expenses' | 'additional_income'> = Tablas[Tabla]['Insert'] & {
  readonly id: string
}

/**
 * Adds money that was spent or received, under the id that its form has made, for people who may not change it later.
 * When an earlier try went in and its answer got lost, the row is there already: what the form says now either is the
 * same, or is refused.
 */
export async function registrarUnaVez<Tabla extends 'expenses' | 'additional_income'>(
  tabla: Tabla,
  registro: Registro<Tabla>,
): Promise<Error | null> {
  const { error } = await clienteBackend
    .from(tabla as 'expenses')
    .insert(registro as Registro<'expenses'>)
    .abortSignal(limiteDeEspera(true))
  if (error?.code !== REPETIDA) return error
  const { data: guardado, error: alLeer } = await clienteBackend
    .from(tabla as 'expenses')
    .select(Object.keys(registro).join(', '))
    .eq('id', registro.id)
    .abortSignal(limiteDeEspera(true))
    .single<Record<string, unknown>>()
  if (alLeer) return alLeer
  if (Object.entries(registro).every(([campo, valor]) => guardado[campo] === valor)) return null
  return new Error(
    'Ya quedó registrado como estaba antes del cambio. Revísalo; si falta algo, regístralo aparte.',
  )
}
