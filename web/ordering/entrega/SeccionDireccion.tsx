/*
 * Asks where a delivery goes and tells the customer whether it can be brought there. The draft,
 * the coverage and the located place come from `formulario`, and changes go back through it; only
 * the moment of leaving the address field is kept here. While a saved address is chosen the typed
 * fields are hidden. A typed one gets its place by leaving the field, by the button in
 * `PorUbicar`, by picking an offered place or by marking the map. `cobertura` then decides which
 * message is shown.
 */
import { CircleCheck, TriangleAlert } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { ErrorDeCampo, lazosDeError } from '@/ordering/checkout/ErrorDeCampo.tsx'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { AddressAutocomplete } from '@/ordering/entrega/AddressAutocomplete.tsx'
import { MarcarEnMapa } from '@/ordering/entrega/MarcarEnMapa.tsx'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/** Whoever leaves the field may come back to it at once. */
const PAUSA_MS = 600
/** Stands for an address that is not saved yet. */
const NUEVA = 'nueva'

interface SeccionDireccionProps {
  readonly formulario: FormularioCheckout
}

/** Where the order is to be brought, and whether that is possible. */
export function SeccionDireccion({ formulario }: SeccionDireccionProps) {
  const { borrador, cambiar, cambiarTipo, cobertura, direcciones, entrega, errores, minimo } = formulario
  const seRecoge = formulario.sucursales.seOfrece('pickup')
  // Null until the field is first left. Each time it is left a new object is stored, so the effect
  // below runs again even when `fallaba` has not changed.
  const [salida, setSalida] = useState<{ readonly fallaba: boolean } | null>(null)
  // Reads `entrega` as it is when the timer fires, not as it was on leaving the field. If the
  // field is left with `fallaba` false and the button's search fails during the pause, `fallida`
  // is true by then and no second search starts. If it had failed before leaving, `fallaba` is
  // true and the search runs again.
  const ubicar = useEffectEvent(() => {
    // The button that was pressed has asked already. What failed before is tried again: the line may be back.
    if (salida?.fallaba || !entrega.fallida) void entrega.ubicar()
  })
  // The cleanup drops the timer of the time before, so leaving the field twice within 600 ms
  // searches once. It also stops the timer when the section goes away.
  useEffect(() => {
    if (!salida) return
    const reloj = setTimeout(() => ubicar(), PAUSA_MS)
    return () => clearTimeout(reloj)
  }, [salida])

  // This return has to stay below the hooks, as React needs the same hooks in the same order on
  // each render.
  if (cobertura === 'sin_zonas') {
    return (
      <div role="alert" className="grid justify-items-start gap-3">
        <p className="text-pretty">Por ahora no tenemos entrega a domicilio en línea.</p>
        {seRecoge && (
          <Button variant="outline" onClick={() => cambiarTipo('pickup')}>
            Recoger en sucursal
          </Button>
        )}
      </div>
    )
  }
  // An error on a field silences the plainer notice on the same matter: `errores.minimo` hides the
  // line with the minimum, and `errores.direccion` the one about being outside the zone. `NUEVA`
  // exists only in the selector; in the draft an empty `direccionGuardada` takes its place.
  return (
    <div className="grid gap-3">
      {direcciones.length > 0 && (
        <Selector
          aria-label="Dirección guardada"
          valor={entrega.guardada?.id ?? NUEVA}
          onCambio={(id) => cambiar({ direccionGuardada: id === NUEVA ? '' : id })}
          opciones={[
            ...direcciones.map(({ id, address, is_default }) => ({
              valor: id,
              etiqueta: is_default ? `${address} (predeterminada)` : address,
            })),
            { valor: NUEVA, etiqueta: '+ Usar una dirección nueva' },
          ]}
        />
      )}
      {!entrega.guardada && (
        <>
          <AddressAutocomplete
            value={borrador.direccion}
            onChange={(direccion) => cambiar({ direccion })}
            onSelect={(lugar) => {
              entrega.elegir(lugar)
              // Picking a place does not call `onChange`, so the text has to be put into the draft
              // here, or the field would go back to what was typed before.
              cambiar({ direccion: lugar.address })
            }}
            onBlur={() => setSalida({ fallaba: entrega.fallida })}
            placeholder="Calle, número, colonia…"
            inputProps={lazosDeError('direccion', errores.direccion)}
          />
          <Entrada
            value={borrador.referencias}
            onChange={({ target }) => cambiar({ referencias: target.value })}
            aria-label="Referencias de la dirección"
            placeholder="Referencias: interior, color de la casa, entre calles…"
            maxLength={160}
          />
        </>
      )}
      <ErrorDeCampo campo="direccion" error={errores.direccion} />
      <ErrorDeCampo campo="minimo" error={errores.minimo} />
      {minimo > 0 && !errores.minimo && (
        <p className="text-sm text-muted-foreground">
          Pedido mínimo para domicilio: {formatearMoneda(minimo)}
        </p>
      )}
      {cobertura === 'dentro' && (
        <p role="status" className="flex items-center gap-2 text-sm font-medium text-success">
          <CircleCheck aria-hidden className="size-4" />
          Dentro de la zona de reparto
        </p>
      )}
      {cobertura === 'fuera' && !errores.direccion && (
        <p role="status" className="text-sm text-pretty text-destructive">
          Tu dirección está <strong>fuera de nuestra zona de reparto</strong>. Elige{' '}
          {seRecoge ? 'recoger en sucursal o ' : ''}una dirección dentro del área.
        </p>
      )}
      {cobertura === 'sin_ubicar' && entrega.texto && <PorUbicar formulario={formulario} />}
      {(entrega.fallida || entrega.marcada) && <MarcarEnMapa formulario={formulario} />}
    </div>
  )
}

/** An address of which nobody knows yet where it lies. */
function PorUbicar({ formulario: { cambiarTipo, entrega, sucursales } }: SeccionDireccionProps) {
  // There are three cases. Before a failure the button offers to validate. After a failure with a
  // `problema` it offers to search again. After a failure without one there is no search button,
  // since the customer is asked to correct the address itself.
  const { fallida, problema, ubicando, ubicar } = entrega
  const seRecoge = sucursales.seOfrece('pickup')
  // `||` lets an empty `problema` fall back to the general text. While a search runs, neither text
  // is shown.
  const texto = fallida
    ? problema ||
      `No pudimos ubicar tu dirección. Revísala (calle, número y colonia)${seRecoge ? ' o recoge en sucursal' : ''}.`
    : 'Valida tu dirección para confirmar que llegamos.'
  return (
    <div
      className={unirClases(
        'grid gap-3 rounded-xl border p-4 text-sm',
        fallida ? 'border-destructive/50 text-destructive' : 'border-warning/60 bg-warning/12',
      )}
    >
      <p role="status" className="flex gap-2 text-pretty">
        <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
        {ubicando ? 'Buscando tu dirección…' : texto}
      </p>
      <div className="flex flex-wrap gap-2">
        {(!fallida || problema) && (
          <Button variant="outline" ocupado={ubicando} onClick={() => void ubicar()}>
            {problema ? 'Buscar de nuevo' : 'Validar dirección'}
          </Button>
        )}
        {seRecoge && (
          <Button variant="outline" onClick={() => cambiarTipo('pickup')}>
            Mejor recojo en sucursal
          </Button>
        )}
      </div>
    </div>
  )
}
