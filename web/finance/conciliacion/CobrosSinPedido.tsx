/*
 * Lists terminal charges that have no matching account and lets a person close one with a note or
 * open it again. Text being typed is held in escritas by charge id until the form sends it, while
 * the stored nota and revisado come in through the props. Both actions call marcarRevisado inside
 * escribir, so a single ocupado blocks the buttons of the whole list during a write.
 */
import { RotateCcw } from 'lucide-react'
import { useState } from 'react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { CobroSinPedido } from '@/finance/conciliacion/ConciliacionDeTerminal.ts'
import { momentoDeCobro } from '@/finance/conciliacion/fechasDeCobros.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { usePorTramos } from '@/ui/usePorTramos.tsx'

/**
 * Hands back the error as a value, as marcarCargo does for the same escribir. The parameters carry
 * the names of the procedure's arguments because the object is built in shorthand, so renaming one
 * changes the call.
 */
const marcarRevisado = async (p_id: string, p_nota: string, p_revisado: boolean) =>
  (await rpcSeguro('mp_marcar_revisado', { p_id, p_nota, p_revisado })).error

/** Charges that no account explains, each to be explained by a person. */
export function CobrosSinPedido({ cobros }: { readonly cobros: readonly CobroSinPedido[] }) {
  // Has an entry just for charges whose field was edited: a missing id means untouched, an empty
  // string means the person cleared it.
  const [escritas, setEscritas] = useState<Readonly<Record<string, string>>>({})
  const { ocupado, escribir } = useEscritura()
  const { visibles, verMas } = usePorTramos(cobros)

  return (
    <Seccion
      titulo="Cobros en terminal sin pedido en el POS"
      descripcion="Se cobró con tarjeta pero no hay una cuenta de Tarjeta Local que cuadre. Revisa con Caja y deja la explicación."
    >
      {cobros.length === 0 ? (
        <p className="text-sm text-muted-foreground">
          Ninguno. Todo lo cobrado en la terminal tiene su cuenta.
        </p>
      ) : (
        <ul className="divide-y text-sm">
          {visibles.map(({ id, monto, fecha, tipo, marca, revisado, nota }) => (
            <li key={id} className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3 first:pt-0 last:pb-0">
              <p className={unirClases('min-w-52 grow', revisado && 'opacity-60')}>
                <strong className="block text-base font-semibold tabular-nums">
                  {formatearMoneda(monto)}
                </strong>
                <span className="text-muted-foreground">
                  {momentoDeCobro(fecha)} · {tipo === 'credit_card' ? 'crédito' : 'débito'}{' '}
                  <span className="capitalize">{marca}</span>
                </span>
              </p>
              {revisado ? (
                <div className="flex min-w-0 items-center gap-1">
                  <p className="wrap-anywhere text-muted-foreground">✓ {nota || 'Revisado'}</p>
                  <BotonIcono
                    icono={RotateCcw}
                    etiqueta="Volver a abrir"
                    disabled={ocupado}
                    onClick={() => void escribir(() => marcarRevisado(id, escritas[id] ?? '', false))}
                  />
                </div>
              ) : (
                <form
                  className="flex gap-2 max-sm:w-full sm:w-112"
                  onSubmit={(evento) => {
                    // Without this the browser would submit the form itself and load the page
                    // anew, losing the drafts in escritas.
                    evento.preventDefault()
                    // The ?? lets a cleared field win over the stored note: with nota "dividida"
                    // and the field emptied, escritas[id] is '' and '' is sent, where || would
                    // bring the old text back. The field's value uses the same chain, so what is
                    // shown is what is sent.
                    void escribir(() => marcarRevisado(id, escritas[id] ?? nota ?? '', true))
                  }}
                >
                  <Entrada
                    aria-label={`Explicación del cobro de ${formatearMoneda(monto)}`}
                    placeholder="Ej. se capturó en efectivo, cuenta dividida…"
                    maxLength={500}
                    value={escritas[id] ?? nota ?? ''}
                    onChange={({ target }) => setEscritas({ ...escritas, [id]: target.value })}
                    className="w-0 grow"
                  />
                  <Button type="submit" variant="outline" disabled={ocupado}>
                    Marcar revisado
                  </Button>
                </form>
              )}
            </li>
          ))}
        </ul>
      )}
      {verMas}
    </Seccion>
  )
}
