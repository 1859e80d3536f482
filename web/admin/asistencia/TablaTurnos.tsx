import { duracionTurno } from '@/admin/asistencia/horasDeTurno.ts'
import type { TurnoDeAlguien } from '@/admin/asistencia/leerTurnos.ts'
import type { Turno } from '@/admin/asistencia/Turno.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { Insignia } from '@/ui/Insignia.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

interface TablaTurnosProps {
  readonly titulo: string
  /** What stands in place of the table when there are none. */
  readonly vacia: string
  readonly turnos: readonly (Turno | TurnoDeAlguien)[]
  readonly conNombres?: boolean
  readonly ahora: number
}

export function TablaTurnos({ titulo, vacia, turnos, conNombres, ahora }: TablaTurnosProps) {
  return (
    <section aria-label={titulo} className="grid grid-cols-1 content-start gap-3">
      <h2 className="font-semibold">{titulo}</h2>
      {turnos.length === 0 ? (
        <p className="rounded-xl border bg-card p-5 text-sm text-muted-foreground">{vacia}</p>
      ) : (
        <Tabla>
          <thead>
            <tr>
              {conNombres && <CeldaTitulo>Colaborador</CeldaTitulo>}
              <CeldaTitulo>Entrada</CeldaTitulo>
              <CeldaTitulo>Salida</CeldaTitulo>
              <CeldaTitulo className="text-right">Tiempo</CeldaTitulo>
            </tr>
          </thead>
          <tbody>
            {turnos.map((turno) => (
              <Fila key={turno.id}>
                {conNombres && (
                  <Celda className="font-medium">{('nombre' in turno && turno.nombre) || '—'}</Celda>
                )}
                <Celda>{formatearFecha(turno.clock_in, 'hora')}</Celda>
                <Celda>
                  {turno.clock_out ? (
                    formatearFecha(turno.clock_out, 'hora')
                  ) : (
                    <Insignia tono="exito">En curso</Insignia>
                  )}
                </Celda>
                <Celda className="text-right whitespace-nowrap">
                  {duracionTurno(turno.clock_in, turno.clock_out ? Date.parse(turno.clock_out) : ahora)}
                </Celda>
              </Fila>
            ))}
          </tbody>
        </Tabla>
      )}
    </section>
  )
}
