/*
 * Takes down whether the order is delivered or picked up, the address and the branch. The call
 * itself lives in the parent: changes go up through `onCambio`, and `destino`, worked out from the
 * call, comes back with the address, its point and the branch. "Continuar" may first have to look
 * the address up on the map; the step then waits, and goes on by itself when the lookup ends with
 * a point for the address still in use. An address that the map cannot place needs a branch chosen
 * by hand.
 */
import { ArrowLeft, ArrowRight, CircleCheck, MapPinOff, TriangleAlert } from 'lucide-react'
import { type FormEvent, type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { AddressAutocomplete } from '@/ordering/entrega/AddressAutocomplete.tsx'
import { ubicarDireccion } from '@/ordering/entrega/ubicarDireccion.ts'
import type { DestinoDeLlamada, SucursalDeReparto } from '@/service/callcenter/destinoDeLlamada.ts'
import type { DireccionLlamada, Llamada } from '@/service/callcenter/Llamada.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Segmentos } from '@/ui/Segmentos.tsx'
import { Selector } from '@/ui/Selector.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useTarea } from '@/ui/useTarea.ts'

/** Stands in the lists for "none of these". */
const OTRA = 'otra'
/**
 * In characters: 'Pino' has 4 and is refused, 'Pino 3' has 6 and is looked up.
 */
const DIRECCION_MINIMA = 5
const MODOS = [
  { valor: 'delivery', etiqueta: 'A domicilio' },
  { valor: 'pickup', etiqueta: 'Recoger en sucursal' },
] as const

interface PasoEntregaProps {
  readonly llamada: Llamada
  readonly destino: DestinoDeLlamada
  readonly sucursales: readonly SucursalDeReparto[]
  /**
   * Carries only the fields that change. The parent has to merge them into its latest state, since
   * a lookup may end after the agent has edited something else.
   */
  readonly onCambio: (cambios: Partial<Llamada>) => void
  readonly onAtras: () => void
  readonly onContinuar: () => void
}

/** Settles how the customer gets the order, and which branch makes it. */
export function PasoEntrega({
  llamada,
  destino,
  sucursales,
  onCambio,
  onAtras,
  onContinuar,
}: PasoEntregaProps) {
  const { direccion, punto, aMano } = destino
  const sucursal = destino.sucursal?.id ?? null
  // There is a delivery address but no point for it yet. A pickup or an empty address does not
  // count, so for those `seguir` calls `onContinuar` without a lookup.
  const porUbicar = llamada.tipo === 'delivery' && direccion !== '' && !punto
  // The miss is tied to the text that was looked up. As soon as the address differs from it, the
  // warning goes and a lookup is offered again.
  const noUbicada = porUbicar && llamada.noUbicada === direccion

  // Shared by "Validar dirección", which only looks the address up, and by `seguir`, which also
  // wants to go on afterwards.
  const [ubicando, ubicarDireccionLlamada] = useTarea(async () => {
    if (direccion.length < DIRECCION_MINIMA) return avisar.error('Escribe la dirección completa')
    try {
      const hallada = await ubicarDireccion(direccion)
      // The point is stored with the text that was sent to the map, not with what the field may
      // say by now, so a late answer can be told from a current one. A hit also drops the branch
      // chosen by hand, which is meant for addresses that are not on the map; a miss records only
      // the text.
      onCambio(
        hallada
          ? { punto: { dir: direccion, ...hallada }, noUbicada: '', sucursalManual: null }
          : { noUbicada: direccion },
      )
    } catch (causa) {
      // A failed lookup leaves `noUbicada` alone: the address has not been found missing, and the
      // next "Continuar" looks it up again.
      avisar.error(mensajeDeError(causa, 'No se pudo buscar la dirección'))
    }
  })

  /** The address with which the agent wants to go on, once the map has found it. */
  const [porSeguir, setPorSeguir] = useState<string | null>(null)

  function seguir(evento: FormEvent): void {
    evento.preventDefault()
    // Enter can submit the form while a lookup is running; that press is ignored.
    if (ubicando) return
    // A lookup comes first only if the address has no point, was not already missed and has no
    // branch chosen by hand. In the other cases it would bring nothing new or is not needed, and
    // the parent is called directly.
    if (porUbicar && !noUbicada && !aMano) {
      // Remembered before the lookup starts, so that its end can be checked against the address
      // the agent meant.
      setPorSeguir(direccion)
      void ubicarDireccionLlamada()
    } else onContinuar()
  }

  // Reads the point, the address and `onContinuar` of the latest render without making them
  // dependencies of the effect. As dependencies, they would run the check on each edit and not
  // just when a lookup ends.
  const alBuscarla = useEffectEvent(() => {
    // If "Continuar" was pressed with 'Pino 3, Roma' and the text became 'Pino 30, Roma'
    // meanwhile, the two differ and the step stays. After "Validar dirección" alone `porSeguir` is
    // still null, so a hit does not move the call on.
    if (punto && direccion === porSeguir) onContinuar()
  })
  // Also runs on mount, when `ubicando` is false as well; `porSeguir` is null then and equals no
  // address, so nothing happens.
  useEffect(() => {
    if (!ubicando) alBuscarla()
  }, [ubicando])

  return (
    <Tarjeta className="mx-auto max-w-2xl">
      <form onSubmit={seguir} className="grid gap-5">
        <div className="grid gap-2">
          <h2 className="font-semibold">¿Cómo lo quiere?</h2>
          <Segmentos
            aria-label="¿Cómo lo quiere?"
            valor={llamada.tipo}
            // The branch that would have delivered is also the one to pick up at, unless the customer wants another.
            onCambio={(tipo) => onCambio({ tipo, sucursal })}
            opciones={MODOS}
            // Each button is as wide as its text needs, so that the longer one is whole on a phone.
            className="[&_button]:flex-auto"
          />
        </div>

        {llamada.tipo === 'pickup' ? (
          <section aria-labelledby="sucursal-para-recoger" className="grid gap-2">
            <h2 id="sucursal-para-recoger" className="font-semibold">
              Sucursal para recoger
            </h2>
            {sucursales.map(({ id, name }) => (
              <Button
                key={id}
                variant="outline"
                size="lg"
                aria-pressed={id === sucursal}
                onClick={() => onCambio({ sucursal: id })}
                className="justify-start aria-pressed:border-enfasis aria-pressed:bg-enfasis/8 aria-pressed:font-semibold"
              >
                {name}
              </Button>
            ))}
          </section>
        ) : (
          <section aria-labelledby="direccion-de-entrega" className="grid gap-3">
            <h2 id="direccion-de-entrega" className="font-semibold">
              Dirección de entrega
            </h2>
            <Direccion llamada={llamada} onCambio={onCambio} />
            {punto && destino.cubren.length > 0 && (
              <Panel tono="exito" icono={<CircleCheck aria-hidden />} titulo="Con cobertura">
                <Campo etiqueta="Sucursal que atenderá (más cercana auto-seleccionada):">
                  <Selector
                    valor={sucursal ?? undefined}
                    onCambio={(elegida) => onCambio({ sucursal: elegida })}
                    opciones={destino.cubren.map(({ id, name }) => ({ valor: id, etiqueta: name }))}
                  />
                </Campo>
              </Panel>
            )}
            {punto && destino.cubren.length === 0 && (
              <Panel tono="alerta" icono={<MapPinOff aria-hidden />}>
                <p>
                  Sin cobertura a domicilio en esta dirección. Ofrece <b>recoger en sucursal</b>.
                </p>
              </Panel>
            )}
            {porUbicar && (
              <Panel tono="alerta" icono={<TriangleAlert aria-hidden />}>
                <p>
                  {noUbicada
                    ? 'No se encontró la dirección en el mapa. Revísala con el cliente o elige a mano la sucursal que entrega.'
                    : 'Valida la dirección o elige a mano la sucursal que entrega.'}
                </p>
                {!noUbicada && (
                  <Button
                    variant="outline"
                    ocupado={ubicando}
                    onClick={ubicarDireccionLlamada}
                    className="justify-self-start"
                  >
                    Validar dirección
                  </Button>
                )}
                <Campo
                  id="cc-sucursal-manual"
                  etiqueta="Sucursal que entrega (elegida a mano)"
                  ayuda={
                    aMano &&
                    'El pedido llega con la nota «dirección sin ubicar en mapa»: confirma con el cliente que esté dentro de la zona de reparto.'
                  }
                >
                  <Selector
                    valor={aMano ? (sucursal ?? OTRA) : OTRA}
                    onCambio={(valor) => {
                      // `OTRA` is only a value for the list and must not reach the call as a
                      // branch id, so it becomes null. Picking "Elegir sucursal…" thereby undoes
                      // the choice.
                      const elegida = valor === OTRA ? null : valor
                      // Both fields change together: `sucursal` is the branch in use, and
                      // `sucursalManual` records that it was chosen by hand.
                      onCambio({ sucursal: elegida, sucursalManual: elegida })
                    }}
                    opciones={[
                      { valor: OTRA, etiqueta: 'Elegir sucursal…' },
                      ...sucursales.map(({ id, name }) => ({ valor: id, etiqueta: name })),
                    ]}
                  />
                </Campo>
              </Panel>
            )}
          </section>
        )}

        <div className="flex justify-between gap-3">
          <Button variant="outline" size="lg" onClick={onAtras}>
            <ArrowLeft aria-hidden />
            Atrás
          </Button>
          <Button type="submit" size="lg" ocupado={ubicando}>
            Continuar
            <ArrowRight aria-hidden />
          </Button>
        </div>
      </form>
    </Tarjeta>
  )
}

/**
 * A null `direccionId` means a typed address, and only then is the text box shown. Typing sends no
 * point, so the new text still has to be looked up; picking a suggestion sends text and point with
 * the same `dir`, which spares the lookup.
 */
function Direccion({ llamada, onCambio }: Pick<PasoEntregaProps, 'llamada' | 'onCambio'>) {
  // Empty for a caller who is not a known customer. The list is then left out and the text box
  // takes the focus.
  const guardadas = llamada.quien.tipo === 'cliente' ? llamada.quien.direcciones : []
  return (
    <>
      {guardadas.length > 0 && (
        <Selector
          aria-label="Dirección guardada"
          valor={llamada.direccionId ?? OTRA}
          onCambio={(valor) => onCambio({ direccionId: valor === OTRA ? null : valor })}
          opciones={[
            ...guardadas.map((direccion) => ({ valor: direccion.id, etiqueta: nombreDireccion(direccion) })),
            { valor: OTRA, etiqueta: '+ Usar una dirección nueva' },
          ]}
        />
      )}
      {llamada.direccionId === null && (
        <AddressAutocomplete
          value={llamada.direccionNueva}
          onChange={(direccionNueva) => onCambio({ direccionNueva, noUbicada: '' })}
          onSelect={({ address: dir, latitude: lat, longitude: lng }) =>
            onCambio({ direccionNueva: dir, noUbicada: '', punto: { dir, lat, lng } })
          }
          placeholder="Escribe la dirección completa (código postal, calle, número, colonia…)"
          inputProps={{ autoFocus: guardadas.length === 0 }}
        />
      )}
    </>
  )
}

function nombreDireccion({ address, is_default }: DireccionLlamada): string {
  return is_default ? `${address} (predeterminada)` : address
}

interface PanelProps {
  readonly tono: 'exito' | 'alerta'
  readonly icono: ReactNode
  readonly titulo?: string
  readonly children: ReactNode
}

/**
 * Role `status` lets a screen reader announce the panel without interrupting, so the agent also
 * hears about coverage or an address not found.
 */
function Panel({ tono, icono, titulo, children }: PanelProps) {
  return (
    <div
      role="status"
      className={unirClases(
        'flex gap-3 rounded-xl border p-4 text-sm [&>svg]:mt-0.5 [&>svg]:size-5 [&>svg]:shrink-0',
        tono === 'exito'
          ? 'border-success/40 bg-success/8 [&>svg]:text-success'
          : 'border-warning/40 bg-warning/8 [&>svg]:text-warning',
      )}
    >
      {icono}
      <div className="grid min-w-0 flex-1 gap-3">
        {titulo && <p className="font-semibold">{titulo}</p>}
        {children}
      </div>
    </div>
  )
}
