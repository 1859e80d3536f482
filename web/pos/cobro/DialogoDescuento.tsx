/*
 * Lets the cashier choose a percentage, a fixed amount or a courtesy and previews the new total
 * before anything is applied. The type and the typed text give the amount taken off; that amount
 * decides whether a reason is needed, and the reason rule together with the role decides whether a
 * PIN is. With a connection the PIN is checked before onApply, and a failed check keeps the dialog
 * open. The caller receives the discount as chosen, not the amount worked out here, because the
 * base may still change.
 */
import { useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { decideSolo, revisarPin } from '@/pos/cancelacion/pinDeEncargado.ts'
import { montoDescuento, requiereMotivo, UMBRAL_MOTIVO } from '@/pos/cobro/calcularDescuento.ts'
import type { DescuentoAplicado, TipoDescuento } from '@/pos/cobro/DescuentoAplicado.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { Importe, Importes } from '@/ui/Importes.tsx'
import { esImporte, leerImporte, limpiarImporte, simboloDeImportes } from '@/ui/importe.ts'
import { Segmentos } from '@/ui/Segmentos.tsx'

/**
 * The constant assertion keeps the values as literal types, so the choice fits TipoDescuento
 * without a cast.
 */
const TIPOS = [
  { valor: 'percentage', etiqueta: 'Porcentaje' },
  { valor: 'fixed', etiqueta: 'Monto Fijo' },
  { valor: 'courtesy', etiqueta: 'Cortesía' },
] as const
const PORCENTAJES = [10, 15, 20, 25]

interface DialogoDescuentoProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  /**
   * Called before onCerrar, and not at all when the PIN check fails.
   */
  readonly onApply: (descuento: DescuentoAplicado) => void
  /** The amount that the discount is taken from. */
  readonly currentTotal: number
  readonly sinInternet: boolean
}

/**
 * The form is mounted only while open, so a cancelled entry, its reason and its PIN are gone at
 * the next opening.
 */
export function DialogoDescuento({ abierto, ...resto }: DialogoDescuentoProps) {
  return abierto && <Descontando {...resto} />
}

function Descontando({
  onCerrar,
  onApply,
  currentTotal: base,
  sinInternet,
}: Omit<DialogoDescuentoProps, 'abierto'>) {
  const { role } = useAuth()
  const { currentBranchId } = useBranch()
  const [tipo, setTipo] = useState<TipoDescuento>('percentage')
  const [texto, setTexto] = useState('')
  const [motivo, setMotivo] = useState('')
  const [pin, setPin] = useState('')
  const [error, setError] = useState('')

  const cortesia = tipo === 'courtesy'
  const valor = leerImporte(texto)
  // Worked out on each keystroke, as the rules for reason and PIN below depend on the amount and
  // not only on the type.
  const descuento = montoDescuento(tipo, valor, base)
  const conMotivo = requiereMotivo(tipo, descuento, base)
  // A PIN is asked for only where a reason is compulsory too, and the role may not decide alone. A
  // small discount therefore needs neither.
  const conPin = conMotivo && !decideSolo(role)
  // A percentage must lie above 0 and reach 100 at most, while a fixed amount may exceed the base:
  // 120 is refused as a percentage but accepted as money on an account of 100. A courtesy has no
  // field, so there is nothing to check.
  const valorValido = cortesia || (valor > 0 && (tipo === 'fixed' ? esImporte(texto) : valor <= 100))
  // A reason or PIN made only of blanks counts as missing, but each is required only under its own
  // condition.
  const completo = valorValido && (!conMotivo || motivo.trim() !== '') && (!conPin || pin.trim() !== '')

  async function aplicar(): Promise<void> {
    // Without network nobody can say whether the PIN is right: it travels with the sale.
    if (conPin && !sinInternet) {
      // The check goes against the current branch and has to finish before the discount is
      // applied.
      const fallo = await revisarPin(pin, currentBranchId)
      if (fallo) {
        setError(fallo.mensaje)
        // Only a wrong PIN is cleared. After another failure it stays in the field, so the cashier
        // can try again without asking the manager to type it twice.
        if (fallo.equivocado) setPin('')
        // Leaves before onApply, so the account keeps the discount it had.
        return
      }
    }
    // A courtesy is sent as 100, since its text is empty. The PIN goes along only if the final
    // choice needs one: one typed for a courtesy is left out after switching to a small
    // percentage.
    onApply({ type: tipo, value: cortesia ? 100 : valor, reason: motivo, ...(conPin && { pin }) })
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo="Aplicar Descuento"
      accion="Aplicar Descuento"
      disabled={!completo}
      onEnviar={aplicar}
      onCerrar={onCerrar}
      className="gap-5"
    >
      <div className="grid gap-1.5">
        <p className="text-sm font-medium">Tipo de Descuento</p>
        <Segmentos
          aria-label="Tipo de Descuento"
          valor={tipo}
          opciones={TIPOS}
          onCambio={(elegido) => {
            setTipo(elegido)
            // The same digits mean something else under another type: 15 typed as a percentage
            // must not turn into 15 in money. Reason and PIN stay.
            setTexto('')
          }}
        />
      </div>
      {!cortesia && (
        <div className="grid gap-2">
          <Campo etiqueta={tipo === 'fixed' ? 'Monto a descontar' : 'Porcentaje de descuento'}>
            <div className="relative">
              <Entrada
                autoFocus
                aria-label={tipo === 'fixed' ? 'Monto a descontar' : 'Porcentaje de descuento'}
                inputMode="decimal"
                placeholder="0"
                value={texto}
                onChange={(evento) => setTexto(limpiarImporte(evento.target.value))}
                className="pr-9 text-right text-lg font-semibold tabular-nums sm:text-lg"
              />
              <span
                aria-hidden
                className="absolute inset-y-0 right-0 grid w-9 place-items-center text-muted-foreground"
              >
                {tipo === 'fixed' ? simboloDeImportes() : '%'}
              </span>
            </div>
          </Campo>
          {tipo === 'percentage' && (
            <div className="grid grid-cols-4 gap-2">
              {PORCENTAJES.map((porcentaje) => (
                <Button
                  key={porcentaje}
                  variant={valor === porcentaje ? 'default' : 'outline'}
                  onClick={() => setTexto(String(porcentaje))}
                >
                  {porcentaje}%
                </Button>
              ))}
            </div>
          )}
        </div>
      )}
      <Campo
        etiqueta={<>Motivo del descuento {conMotivo && <span className="text-destructive">*</span>}</>}
        ayuda={
          conMotivo &&
          !motivo.trim() &&
          (cortesia
            ? 'Las cortesías requieren un motivo registrado.'
            : `Descuentos mayores al ${UMBRAL_MOTIVO}% requieren un motivo registrado.`)
        }
      >
        <AreaTexto
          rows={2}
          value={motivo}
          onChange={(evento) => setMotivo(evento.target.value)}
          placeholder="Ej: Cliente frecuente, Promoción especial, Error en orden..."
        />
      </Campo>
      {conPin && (
        <Campo
          etiqueta="PIN de cancelación *"
          error={error || undefined}
          ayuda={`${cortesia ? 'Las cortesías' : `Los descuentos mayores al ${UMBRAL_MOTIVO}%`} los autoriza un encargado o administrador.${
            sinInternet ? ' Sin internet se valida al sincronizar.' : ''
          }`}
        >
          <Entrada
            type="password"
            inputMode="numeric"
            autoComplete="off"
            placeholder="PIN del encargado"
            value={pin}
            onChange={(evento) => {
              setPin(evento.target.value)
              // The message belongs to the PIN that was checked, so it goes as soon as another one
              // is typed.
              setError('')
            }}
          />
        </Campo>
      )}
      <Importes className="rounded-xl bg-muted p-4">
        <Importe nombre="Subtotal:" monto={formatearImporte(base)} />
        <Importe nombre="Descuento:" monto={formatearImporte(-descuento)} />
        <Importe
          nombre="Nuevo Total:"
          monto={formatearImporte(Math.max(0, redondearCentavos(base - descuento)))}
          destacado
        />
      </Importes>
    </DialogoFormulario>
  )
}
