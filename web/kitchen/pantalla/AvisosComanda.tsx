/*
 * Renders the notices of a round on the kitchen screen: those that concern all of it, and the
 * dishes that were cancelled. Both exported components depend on their props alone and produce
 * nothing when there is nothing to tell, so a caller can place them without checking first.
 */
import type { ComandaPantalla, Placa, PlatilloCancelado } from '@/kitchen/comandas/ComandaPantalla.ts'

/**
 * Typed by Placa, so a new kind of badge does not compile until it has a text here.
 */
const PLACAS: Readonly<Record<Placa, string>> = {
  cliente_verificado: 'Cliente verificado ✅',
  cliente_nuevo: 'Espera verificación de encargado',
}

function PlacaVerificacion({ placa }: { readonly placa: Placa }) {
  return (
    <p className="rounded-lg bg-sky-300 px-2.5 py-1.5 text-lg/snug font-bold text-sky-950">{PLACAS[placa]}</p>
  )
}

/** What goes for the whole round, above its dishes. */
export function AvisosComanda({
  comanda: { placa, indicaciones, quizaAvisada },
}: {
  readonly comanda: ComandaPantalla
}) {
  // The three notices are independent and can appear together, in this order: the doubt about a
  // repeat, the customer's verification, then the instructions.
  return (
    <>
      {quizaAvisada && (
        <p className="rounded-lg bg-yellow-400 px-2.5 py-1.5 text-lg/snug font-bold text-black">
          Sin internet: ¿ya te la avisaron?
        </p>
      )}
      {placa && <PlacaVerificacion placa={placa} />}
      {indicaciones && (
        <p className="rounded-lg bg-foreground px-2.5 py-1.5 text-lg/snug font-bold break-words text-background">
          ⚠ Todo el pedido: {indicaciones}
        </p>
      )}
    </>
  )
}

/** What must not be made any more. */
export function LineasCanceladas({
  cancelados = [],
}: {
  /**
   * Both a missing prop and an explicit undefined fall back to the empty list, which renders
   * nothing.
   */
  readonly cancelados?: readonly PlatilloCancelado[] | undefined
}) {
  return cancelados.map(({ id, cantidad, item }) => (
    <p key={id} className="rounded-lg bg-red-700 px-2.5 py-2 text-white">
      <span className="block text-sm font-bold tracking-wide uppercase">Cancelado</span>
      <span className="text-xl/snug font-bold break-words line-through">
        {cantidad}x {item.product_name}
      </span>
    </p>
  ))
}
