/*
 * Shows the form for the restaurant's first branch and saves it as one step of the onboarding. The
 * rows as read and the restaurant's contact fill the form once; from then on the typed values live
 * in a draft that survives a reload. On each render the coordinates, the hours and what delivery
 * still lacks are worked out anew from that draft. Submitting stops at wrong hours or coordinates,
 * then writes branch and settings, and after a success ends the draft before it moves on. Missing
 * delivery data does not block the step: delivery is stored as off and the user is told.
 */
import { type SubmitEvent, useId, useRef, useState } from 'react'
import { faltaEnHorario, pasaDeMedianoche } from '@/admin/horario/faltaEnHorario.ts'
import { cambiosDe } from '@/core/backend/filas.ts'
import type { ContactoEmpresa } from '@/core/empresa/Empresa.ts'
import { SelectorDiasSemana } from '@/core/fechas/SelectorDiasSemana.tsx'
import { leerCoordenadas } from '@/core/mapa/coordenadas.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { unirConY } from '@/core/texto/unirConY.ts'
import { avisarFallo } from '@/platform/onboarding/avisarFallo.ts'
import { BotonesPaso } from '@/platform/onboarding/BotonesPaso.tsx'
import type { PantallaDePaso } from '@/platform/onboarding/PantallaDePaso.ts'
import { guardarSucursal } from '@/platform/onboarding/sucursal/guardarSucursal.ts'
import {
  type FormaSucursal,
  faltantesDomicilio,
  llenarSucursal,
  type SucursalPorAbrir,
  zonaPorDistancia,
} from '@/platform/onboarding/sucursal/SucursalPorAbrir.ts'
import { UbicacionEnMapa } from '@/platform/onboarding/sucursal/UbicacionEnMapa.tsx'
import { useBorradorPaso } from '@/platform/onboarding/useBorradorPaso.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { CampoCantidad } from '@/ui/CampoCantidad.tsx'
import { ConjuntoCampos } from '@/ui/ConjuntoCampos.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface FormularioPrimeraSucursalProps extends PantallaDePaso {
  /**
   * The rows as they were read. Saving compares the form with them to find what has to be written.
   */
  readonly guardada: SucursalPorAbrir
  /**
   * Fills in address, phone and WhatsApp where the branch has none. What is filled in this way
   * differs from the row, so it is written on saving even if nobody touched it.
   */
  readonly contact: ContactoEmpresa
}

export function FormularioPrimeraSucursal({
  guardada,
  contact,
  onListo,
  onSaltar,
}: FormularioPrimeraSucursalProps) {
  const { recargarSucursales } = useBranch()
  // Computed once and kept, since it is both the form's beginning and the base against which the
  // draft's changes are taken. Filling it again on a later render would move that base under what
  // is being typed.
  const [leida] = useState(() => llenarSucursal(guardada, contact))
  const { valor, setValor, limpiar } = useBorradorPaso('sucursal', () => leida, {
    // Only what was typed: the rest may have been changed elsewhere by the time the page is opened again.
    guardar: ({ f, h }) => ({ f: cambiosDe(f, leida.f), h: cambiosDe(h, leida.h) }),
    // Fields that the draft lacks take their value from the rows as read now, so a draft with just
    // a name leaves a schedule changed elsewhere as it is.
    restaurar: ({ f, h }) => ({ f: { ...leida.f, ...f }, h: { ...leida.h, ...h } }),
  })
  const { f, h } = valor
  // The coordinates, as text, that the branch is known to have. It starts from the rows and not
  // from the draft, so a restored point that was never saved is not shown as saved.
  const [puntoGuardado, setPuntoGuardado] = useState(`${leida.f.lat},${leida.f.lng}`)
  // Whether a save was tried before. It is a ref because nothing on the screen depends on it.
  const yaEnviada = useRef(false)
  const abre = useRef<HTMLInputElement>(null)
  const latitud = useRef<HTMLInputElement>(null)

  // Builds on the latest state and not on the one of this render: the search for the device's
  // location may end seconds later, and what was typed meanwhile must stay.
  const cambiarF = (cambios: Partial<FormaSucursal['f']>) =>
    setValor((actual) => ({ ...actual, f: { ...actual.f, ...cambios } }))
  const cambiarH = (cambios: Partial<FormaSucursal['h']>) =>
    setValor((actual) => ({ ...actual, h: { ...actual.h, ...cambios } }))

  const coordenadas = leerCoordenadas(f.lat, f.lng)
  const faltaHorario = faltaEnHorario(h, 'La hora de cierre')
  // Marks the two time fields. Equal times count as wrong, while closing before opening, as in
  // 18:00 to 02:00, does not, since the schedule may run past midnight.
  const horasMal = !h.abre || !h.cierra || h.cierra === h.abre
  const faltantes = unirConY(faltantesDomicilio(h.domicilio, h.envio, coordenadas.lat !== null))
  // A stored zone for which no radius could be worked out was drawn by hand, so the kilometres are
  // not asked for. It looks at the form as first filled, not at the present text; otherwise
  // emptying the field would make it disappear while somebody types.
  const zonaDibujada = guardada.sucursal.delivery_zone !== null && leida.h.km === ''
  // No circle comes out while the kilometres are zero or above the maximum, or while the place is
  // unknown.
  const sinZona = h.domicilio && !zonaDibujada && !zonaPorDistancia(h.km, coordenadas.lat, coordenadas.lng)
  // A missing place or fee goes first because it keeps delivery off. A missing zone does not
  // switch it off, so it gets its own, milder notice.
  const aviso = faltantes
    ? `Para recibir pedidos a domicilio falta ${faltantes}. Si continúas así, el domicilio queda apagado hasta que lo configures.`
    : sinZona &&
      'Escribe hasta cuántos kilómetros repartes: sin zona de reparto no llegan pedidos a domicilio. Después puedes dibujarla en Sucursales.'

  const [guardando, enviar] = useTarea(async (evento: SubmitEvent) => {
    // Has to run before the first await, or the browser would submit the form itself and reload
    // the page.
    evento.preventDefault()
    if (faltaHorario) return abre.current?.focus()
    if (coordenadas.error) {
      // The latitude field sits inside a details element that may be closed, and a field hidden
      // there cannot take the focus, so it is opened first.
      const avanzado = latitud.current?.closest('details')
      if (avanzado) avanzado.open = true
      return latitud.current?.focus()
    }
    const error = await guardarSucursal(guardada, valor, yaEnviada.current)
    // Set after a failure too: the branch may have been written before its settings failed, and
    // the rows read at the start no longer tell what is stored. The next try therefore writes
    // every field.
    yaEnviada.current = true
    if (error) {
      avisarFallo(error)
    } else {
      setPuntoGuardado(`${f.lat},${f.lng}`)
      // The same check makes guardarSucursal store delivery as off, so the notice matches what was
      // written.
      if (faltantes) {
        avisar.alerta(
          `Dejamos la entrega a domicilio apagada: falta ${faltantes}. Actívala en Configuración, «Pedidos en línea», cuando lo tengas.`,
        )
      }
      // Comes after the save has succeeded, so a failed try keeps the draft, and before onListo,
      // so the step does not open again with old text.
      limpiar()
      // Not awaited: the next step need not wait for the list of branches.
      void recargarSucursales()
      await onListo()
    }
  })

  // Value and handler for the plain text fields. Latitude and longitude are left out because
  // UbicacionEnMapa hands over their changes itself.
  const texto = (clave: 'name' | 'address' | 'phone' | 'whatsapp') => ({
    value: f[clave],
    onChange: ({ target }: { target: { value: string } }) => cambiarF({ [clave]: target.value }),
  })

  return (
    <form onSubmit={enviar} noValidate className="grid gap-8">
      {/* What is typed while the step is saved would go with it. */}
      <ConjuntoCampos disabled={guardando} className="grid min-w-0 gap-8">
        <div className="grid gap-5">
          <h2 className="text-lg font-semibold">Tu primera sucursal</h2>
          <Campo etiqueta="Nombre">
            <Entrada {...texto('name')} />
          </Campo>
          <Campo etiqueta="Dirección">
            <Entrada placeholder="Calle, número, colonia" {...texto('address')} />
          </Campo>
          <div className="grid gap-5 sm:grid-cols-2">
            <Campo etiqueta="Teléfono">
              <Entrada type="tel" {...texto('phone')} />
            </Campo>
            <Campo etiqueta="WhatsApp">
              <Entrada type="tel" {...texto('whatsapp')} />
            </Campo>
          </div>
        </div>

        <UbicacionEnMapa
          lat={f.lat}
          lng={f.lng}
          guardada={`${f.lat},${f.lng}` === puntoGuardado}
          onCambio={cambiarF}
          latitud={latitud}
        />

        <fieldset className="grid min-w-0 gap-4">
          <legend className="mb-3 font-semibold">Horario de pedidos en línea</legend>
          <div className="grid grid-cols-2 gap-3">
            <Campo etiqueta="Abre">
              <Entrada
                type="time"
                ref={abre}
                aria-invalid={horasMal || undefined}
                value={h.abre}
                onChange={({ target }) => cambiarH({ abre: target.value })}
              />
            </Campo>
            <Campo etiqueta="Cierra (último pedido)">
              <Entrada
                type="time"
                aria-invalid={horasMal || undefined}
                value={h.cierra}
                onChange={({ target }) => cambiarH({ cierra: target.value })}
              />
            </Campo>
          </div>
          <SelectorDiasSemana
            aria-label="Días con pedidos en línea"
            por="clave"
            valor={h.dias}
            onCambio={(dias) => cambiarH({ dias })}
          />
          <div aria-live="polite" className="text-sm text-destructive empty:-mt-4">
            {faltaHorario}
          </div>
          {pasaDeMedianoche(h) && (
            <p role="status" className="-mt-4 text-sm text-muted-foreground">
              Se aceptan pedidos hasta las {h.cierra} del día siguiente.
            </p>
          )}
        </fieldset>

        <div className="grid gap-4">
          <Opcion
            titulo="Entrega a domicilio"
            activa={h.domicilio}
            onCambio={(domicilio) => cambiarH({ domicilio })}
          />
          {h.domicilio && (
            <div className="grid items-start gap-5 sm:grid-cols-2">
              <Campo
                etiqueta="Costo de envío"
                ayuda="Escribe 0 si el envío es gratis: tu sitio lo anunciará."
              >
                <EntradaDinero
                  placeholder="Ej. 35"
                  valor={h.envio}
                  onCambio={(envio) => cambiarH({ envio })}
                />
              </Campo>
              <Campo etiqueta="Pedido mínimo a domicilio">
                <EntradaDinero valor={h.minimo} onCambio={(minimo) => cambiarH({ minimo })} />
              </Campo>
              {!zonaDibujada && (
                <CampoCantidad
                  etiqueta="Reparte hasta (km a la redonda)"
                  placeholder="Ej. 3"
                  valor={h.km}
                  onCambio={(km) => cambiarH({ km })}
                />
              )}
            </div>
          )}
          <div role="status" className="empty:-mt-4">
            {aviso && <p className="rounded-lg bg-muted px-4 py-3 text-sm text-pretty">{aviso}</p>}
          </div>
          <Opcion titulo="Pasan a recoger" activa={h.recoger} onCambio={(recoger) => cambiarH({ recoger })} />
        </div>
      </ConjuntoCampos>
      <BotonesPaso guardando={guardando} onSaltar={onSaltar} />
    </form>
  )
}

interface OpcionProps {
  readonly titulo: string
  readonly activa: boolean
  readonly onCambio: (activa: boolean) => void
}

function Opcion({ titulo, activa, onCambio }: OpcionProps) {
  // Ties the label to its own switch; a fixed id would be shared by the two options on this form.
  const id = useId()
  return (
    <div className="flex items-center justify-between gap-4">
      <label htmlFor={id} className="flex min-h-11 grow items-center text-sm font-medium">
        {titulo}
      </label>
      <Interruptor id={id} valor={activa} onCambio={onCambio} />
    </div>
  )
}
