import { Pencil } from 'lucide-react'
import { useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { fechaLocal } from '@/core/fechas/fechaLocal.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { DialogoTurno } from '@/reports/asistencia/DialogoTurno.tsx'
import {
  estaPorRevisar,
  minutosTrabajados,
  sumarTurnos,
  type Turno,
  textoHoras,
} from '@/reports/asistencia/horasTrabajadas.ts'
import { type Asistencia, leerAsistencia } from '@/reports/asistencia/leerAsistencia.ts'
import { useDeLaSucursal } from '@/reports/cifras/useDeLaSucursal.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'
import { useHastaLaVista } from '@/ui/useHastaLaVista.tsx'

/** How long everybody worked. */
export default function AsistenciaReporte() {
  const { datos, falla, rango, setRango, cargar } = useDeLaSucursal({
    clave: 'reporte-asistencia',
    leer: (branchId, { desde, hasta }) => leerAsistencia(branchId, desde, hasta),
  })
  // What stands in the fields; half a date is none, and reads nothing.
  const [desde, setDesde] = useState(fechaLocal(rango.from))
  const [hasta, setHasta] = useState(fechaLocal(rango.to ?? undefined))

  function elegir(primero: string, ultimo: string): void {
    setDesde(primero)
    setHasta(ultimo)
    if (primero && ultimo) setRango({ from: fechaDeTexto(primero), to: fechaDeTexto(ultimo) })
  }

  return (
    <>
      <div className="grid grid-cols-2 gap-3 sm:max-w-md">
        <Campo etiqueta="Desde">
          <EntradaFecha valor={desde} onCambio={(dia) => elegir(dia, hasta)} />
        </Campo>
        <Campo etiqueta="Hasta">
          <EntradaFecha valor={hasta} onCambio={(dia) => elegir(desde, dia)} />
        </Campo>
      </div>
      <AvisoDeLectura falla={falla} />
      {datos ? <Horas {...datos} onCorregido={() => void cargar()} /> : <EsqueletoLista />}
    </>
  )
}

const SinSalida = () => (
  <Insignia tono="alerta" className="@max-md:mt-1 @max-md:flex @max-md:w-fit @md:ml-2">
    ¿Olvidó salir?
  </Insignia>
)

const fechaHoraChecada = (momento: string) =>
  [
    formatearFecha(momento, { day: '2-digit' }),
    formatearFecha(momento, { month: 'short' }),
    formatearFecha(momento, 'hora'),
  ].join(' ')

function Horas({ turnos, nombres, onCorregido }: Asistencia & { readonly onCorregido: () => void }) {
  const esAdmin = useAuth().role === 'admin'
  const [porCorregir, setPorCorregir] = useState<Turno | null>(null)
  const ahora = ahoraServidor()
  const totales = sumarTurnos(turnos, ahora)
  const { visibles, fin } = useHastaLaVista(turnos)
  return (
    <>
      <Seccion titulo="Horas por colaborador">
        {totales.length === 0 ? (
          <p className="text-sm text-muted-foreground">Sin registros en el rango seleccionado.</p>
        ) : (
          <Tabla>
            <thead>
              <tr>
                <CeldaTitulo>Colaborador</CeldaTitulo>
                <CeldaTitulo className="text-center">Checadas</CeldaTitulo>
                <CeldaTitulo className="text-right">Total horas</CeldaTitulo>
              </tr>
            </thead>
            <tbody>
              {totales.map(({ user_id, count, minutes, porRevisar }) => (
                <Fila key={user_id}>
                  <Celda className="font-medium">
                    {nombres.get(user_id) ?? '—'}
                    {porRevisar && <SinSalida />}
                  </Celda>
                  <Celda className="text-center">{count}</Celda>
                  <Celda className="text-right font-semibold">{textoHoras(minutes)}</Celda>
                </Fila>
              ))}
            </tbody>
          </Tabla>
        )}
      </Seccion>
      <Seccion titulo="Detalle de checadas">
        {turnos.length === 0 ? (
          <p className="text-sm text-muted-foreground">Sin registros.</p>
        ) : (
          <Tabla>
            <thead>
              <tr>
                <CeldaTitulo>Colaborador</CeldaTitulo>
                <CeldaTitulo>Entrada</CeldaTitulo>
                <CeldaTitulo>Salida</CeldaTitulo>
                <CeldaTitulo className="text-right @max-md:hidden">Tiempo</CeldaTitulo>
                {esAdmin && (
                  <CeldaTitulo>
                    <span className="sr-only">Corregir</span>
                  </CeldaTitulo>
                )}
              </tr>
            </thead>
            <tbody>
              {visibles.map((turno) => (
                <Fila key={turno.id}>
                  <Celda>
                    {nombres.get(turno.user_id) ?? '—'}
                    {turno.corregido_por && <Insignia className="ml-2">Corregido</Insignia>}
                    {estaPorRevisar(turno, ahora) && <SinSalida />}
                    <span className="block text-muted-foreground @md:hidden">
                      {textoHoras(minutosTrabajados(turno, ahora))}
                    </span>
                  </Celda>
                  <Celda>{fechaHoraChecada(turno.clock_in)}</Celda>
                  <Celda>
                    {turno.clock_out ? (
                      fechaHoraChecada(turno.clock_out)
                    ) : (
                      <Insignia tono="exito">En curso</Insignia>
                    )}
                  </Celda>
                  <Celda className="text-right whitespace-nowrap @max-md:hidden">
                    {textoHoras(minutosTrabajados(turno, ahora))}
                  </Celda>
                  {esAdmin && (
                    <Celda className="px-0 py-0 text-right sm:px-0">
                      <BotonIcono
                        icono={Pencil}
                        etiqueta="Corregir horas"
                        onClick={() => setPorCorregir(turno)}
                      />
                    </Celda>
                  )}
                </Fila>
              ))}
              {fin}
            </tbody>
          </Tabla>
        )}
      </Seccion>
      {porCorregir && (
        <DialogoTurno
          turno={porCorregir}
          nombre={nombres.get(porCorregir.user_id) ?? '—'}
          onCorregido={onCorregido}
          onCerrar={() => setPorCorregir(null)}
        />
      )}
    </>
  )
}
