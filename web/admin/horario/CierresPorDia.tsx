/*
 * Shows the coming closures of a branch and lets somebody close today, schedule another day or
 * take a closure back. Today's button and the form both go through `cerrarDia`; the banner and the
 * list both go through `quitar`. Each of the two writes first, then calls `leerDeNuevo`, and only
 * then says how it went, so the list follows the backend and is not patched by hand. What day it
 * is comes from `hoyDePedidos`, asked again at each action.
 */
import { useQueryClient } from '@tanstack/react-query'
import { CalendarOff, Trash2 } from 'lucide-react'
import { type FormEvent, useEffect, useState } from 'react'
import { TarjetaAjustes } from '@/admin/configuracion/TarjetaAjustes.tsx'
import { agregarCierre, type Cierre, leerCierres } from '@/admin/horario/cierresGuardados.ts'
import { hoyDePedidos } from '@/admin/horario/hoyDePedidos.ts'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import { borrarFila } from '@/core/backend/filas.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { useTarea } from '@/ui/useTarea.ts'

/** As much as the backend keeps of a reason. */
const LARGO_MOTIVO = 80

/**
 * For example a weekday, the day's number and the month, all written out; the year is left out.
 */
const diaLargo = (fecha: string) => formatearFecha(fecha, { weekday: 'long', day: 'numeric', month: 'long' })

/** Days on which the branch takes no orders from outside, whatever its hours say. */
export function CierresPorDia() {
  const { currentBranchId: sucursal } = useBranch()
  // Part of the key below, so the first drawing on a new day reads a new list.
  const hoy = hoyDePedidos()
  const {
    datos: cierres,
    falla,
    cargar,
  } = useLectura({
    clave: ['cierres', sucursal, hoy],
    // Asks for the day when the reading runs, which may be later than the drawing that set it up.
    leer: () => leerCierres(sucursal ?? '', hoyDePedidos()),
    activa: sucursal !== null,
  })
  // Once the list is there, the note above it tells; a message would cover the one on what was just tried.
  const sinLeer = falla && cierres === undefined
  // Depends on a boolean, so the message comes when the state turns to failed and not at each
  // drawing.
  useEffect(() => {
    if (sinLeer) avisar.error('No se pudieron cargar los cierres')
  }, [sinLeer])
  const consultas = useQueryClient()
  // Empty means that no day is chosen, and keeps the form's button disabled.
  const [fecha, setFecha] = useState('')
  // Shared by both ways to close: the button for today takes what is typed here, or `Cierre del
  // día` if that is blank.
  const [motivo, setMotivo] = useState('')
  // Undefined both while the list loads and when today is open; the markup looks at `cierres` and
  // `falla` to tell these apart.
  const deHoy = cierres?.find(({ date }) => date === hoy)

  // Neither reading is awaited, so the message to the user does not wait for them. The second key
  // leaves out the day that `useConfiguracion` puts at its end; a query key matches by its
  // beginning, so the entry of whichever day is covered.
  function leerDeNuevo(): void {
    void cargar()
    // The summary of the settings says whether today is closed, too.
    void consultas.invalidateQueries({ queryKey: ['cierre-de-hoy', sucursal] })
  }

  const [guardando, cerrarDia] = useTarea(async (date: string, reason: string) => {
    // Not the day on which the page was drawn: it may have been open since yesterday.
    const ahora = hoyDePedidos()
    // Has to come before the comparison: an empty text sorts before every date and would be
    // reported as a day gone by.
    if (!date) return
    // Compares texts, which gives the order of days as long as both are written year first, then
    // month and day with two digits. Today itself passes.
    if (date < ahora) return avisar.error('Esa fecha ya pasó')
    // A reason of nothing but spaces is stored as null, so the list shows no empty line for it.
    const error = await agregarCierre({ date, reason: reason.trim() || null, branch_id: sucursal })
    // After a refusal too: perhaps only the answer got lost, or somebody else was faster.
    leerDeNuevo()
    // Told apart from other errors, because the day is closed as wanted and trying again would not
    // help.
    if (error?.code === REPETIDA) return avisar.error('Ese día ya estaba cerrado')
    if (error) return avisar.error('No se pudo guardar', { descripcion: mensajeDeError(error) })
    // Uses the same `ahora` as the check above, so the wording holds even if midnight passes while
    // the row is being saved.
    avisar.exito(date === ahora ? 'Hoy quedó cerrado' : 'Cierre agendado', {
      descripcion: `${diaLargo(date)}: no se tomarán pedidos por sitio web, bot ni teléfono.`,
      duracionMs: 5_000,
      sobre: 'cierres',
    })
    // Reached only after success: a refused day and its reason stay in the form for another try.
    setFecha('')
    setMotivo('')
  })

  // Takes the whole row: the id says what to delete, the date what to tell. The list is read again
  // even after an error, since the row may be gone although the answer was not received.
  async function quitar({ id, date }: Cierre) {
    const error = await borrarFila('closure_days', id)
    leerDeNuevo()
    if (error) return avisar.error('No se pudo quitar', { descripcion: mensajeDeError(error) })
    // Asked anew, since the page may have been drawn on an earlier day; only for today does
    // removing a closure open the branch at once.
    avisar.exito(date === hoyDePedidos() ? 'Reabierto' : 'Cierre eliminado', {
      descripcion: diaLargo(date),
      sobre: 'cierres',
    })
  }

  function agendar(evento: FormEvent) {
    // Without this the browser would send the form itself and load the page again.
    evento.preventDefault()
    // Nothing waits for the result: `cerrarDia` reports success and refusals by itself.
    void cerrarDia(fecha, motivo)
  }

  return (
    <TarjetaAjustes
      titulo="Cierres por día"
      descripcion="Días en que no se toman pedidos por el sitio web, el bot ni el teléfono. La caja de la sucursal sigue funcionando normal."
    >
      {deHoy ? (
        <div className="flex flex-wrap items-center gap-3 rounded-lg bg-destructive/8 p-4">
          <CalendarOff aria-hidden className="size-5 shrink-0 text-destructive" />
          <div className="min-w-40 flex-1">
            <p className="font-medium">Hoy está cerrado</p>
            <p className="text-sm text-muted-foreground">{deHoy.reason || 'Sin motivo indicado'}</p>
          </div>
          <Button variant="outline" onClick={() => void quitar(deHoy)}>
            Reabrir hoy
          </Button>
        </div>
      ) : cierres || falla ? (
        <Button
          variant="destructive"
          disabled={guardando}
          onClick={() => void cerrarDia(hoyDePedidos(), motivo.trim() || 'Cierre del día')}
          className="justify-self-start @max-lg:w-full"
        >
          <CalendarOff aria-hidden />
          Cerrar hoy
        </Button>
      ) : (
        <Esqueleto className="h-11 max-w-40" />
      )}
      <form noValidate onSubmit={agendar} className="grid items-end gap-3 @lg:grid-cols-[11rem_1fr_auto]">
        <Campo etiqueta="Fecha">
          <EntradaFecha min={hoy} valor={fecha} onCambio={setFecha} />
        </Campo>
        <Campo etiqueta="Motivo (lo verá el cliente)">
          <Entrada
            maxLength={LARGO_MOTIVO}
            placeholder="Ej. día festivo, inventario, vacaciones"
            value={motivo}
            onChange={({ target }) => setMotivo(target.value)}
          />
        </Campo>
        <Button type="submit" variant="outline" disabled={!fecha || guardando}>
          Agendar
        </Button>
      </form>
      <div className="grid gap-2">
        <h4 className="text-sm font-medium">Próximos cierres</h4>
        <AvisoDeLectura falla={falla} />
        {cierres === undefined && !falla && <p className="text-sm text-muted-foreground">Cargando…</p>}
        {cierres?.length === 0 && <p className="text-sm text-muted-foreground">No hay cierres agendados.</p>}
        {cierres && cierres.length > 0 && (
          <ul className="divide-y rounded-lg border">
            {cierres.map((cierre) => (
              <li key={cierre.id} className="flex min-h-14 items-center gap-3 py-1 pr-1 pl-4 text-sm">
                <div className="min-w-0 flex-1">
                  <p className="flex flex-wrap items-center gap-x-2">
                    <span className="inline-block font-medium first-letter:uppercase">
                      {diaLargo(cierre.date)}
                    </span>
                    {cierre.date === hoy && <Insignia tono="peligro">HOY</Insignia>}
                    {cierre.branch_id === null && (
                      <span className="text-muted-foreground">· todas las sucursales</span>
                    )}
                  </p>
                  {cierre.reason && <p className="text-muted-foreground">{cierre.reason}</p>}
                </div>
                <BotonIcono icono={Trash2} etiqueta="Quitar cierre" onClick={() => void quitar(cierre)} />
              </li>
            ))}
          </ul>
        )}
      </div>
    </TarjetaAjustes>
  )
}
