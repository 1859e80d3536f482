import { CalendarOff } from 'lucide-react'
import { type Descanso, leerDescansos } from '@/admin/personal/leerDescansos.ts'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { diaSemanaEnZona } from '@/core/fechas/diaSemanaEnZona.ts'
import { SEMANA } from '@/core/fechas/semana.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/** Who rests on which day of the week, as the payroll says. */
export function CalendarioDescansos() {
  const { currentBranchId } = useBranch()
  const { datos: descansos, falla } = useLectura({
    clave: ['descansos', currentBranchId],
    leer: () => leerDescansos(currentBranchId),
  })
  if (!descansos) return falla ? <AvisoDeLectura falla /> : <Cargando>Cargando calendario...</Cargando>
  if (descansos.length === 0) {
    return (
      <Tarjeta>
        <h2 className="font-semibold">Días de Descanso</h2>
        <EstadoVacio
          icono={CalendarOff}
          titulo="No hay días de descanso asignados."
          texto="Configúralos en Contabilidad → Nóminas."
        />
      </Tarjeta>
    )
  }
  return <Semana descansos={descansos} />
}

function Semana({ descansos }: { readonly descansos: readonly Descanso[] }) {
  const hoy = SEMANA.find(({ clave }) => clave === diaSemanaEnZona())
  const descansan = (dia: (typeof SEMANA)[number] | undefined) =>
    descansos.filter((uno) => uno.dia === dia?.ingles)
  const deHoy = descansan(hoy)
  return (
    <Tarjeta className="@container grid gap-4">
      <div>
        <h2 className="font-semibold">Días de Descanso</h2>
        <p className="text-sm text-muted-foreground">Vista semanal de descansos del equipo</p>
      </div>
      {/* Seven columns leave no room for a name on a phone: there each day has a line. */}
      <ol className="grid gap-1.5 text-sm @2xl:grid-cols-7">
        {SEMANA.map((dia) => (
          <li
            key={dia.iso}
            aria-current={dia === hoy ? 'date' : undefined}
            className={unirClases(
              'flex gap-3 rounded-lg border px-3 py-2 @2xl:block @2xl:min-h-28',
              dia === hoy && 'border-enfasis bg-accent',
            )}
          >
            <p className="w-10 shrink-0 font-medium @2xl:mb-1.5 @2xl:w-auto">
              <span className="@2xl:hidden">{dia.corto}</span>
              <span className="@max-2xl:hidden">{dia.nombre}</span>
            </p>
            <p className="min-w-0 break-words text-muted-foreground">
              {descansan(dia)
                .map(({ nombre }) => nombre.split(' ')[0])
                .join(', ') || '—'}
            </p>
          </li>
        ))}
      </ol>
      {deHoy.length > 0 && (
        <p className="rounded-lg bg-muted px-3 py-2.5 text-sm">
          <strong className="font-medium">Hoy descansan:</strong>{' '}
          {deHoy.map(({ nombre }) => nombre).join(', ')}
        </p>
      )}
    </Tarjeta>
  )
}
