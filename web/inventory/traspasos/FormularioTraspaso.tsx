/*
 * Collects a branch, lines of goods and notes, and sends them as one transfer from the warehouse.
 * All input sits in forma, which the fields change through cambiar. On sending, renglonesDe turns
 * the written lines into items with the help of bodega.insumos, and these go to
 * bodega_crear_traspaso through useEnvioUnico. Success empties the form and calls onEnviado; a
 * failure keeps everything for another try.
 */
import { useState } from 'react'
import { useEnvioUnico } from '@/core/backend/useEnvioUnico.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import type { BodegaLeida } from '@/inventory/bodega/BodegaLeida.ts'
import { EditorLineasInsumo } from '@/inventory/bodega/EditorLineasInsumo.tsx'
import { estaEscrita, type LineaInsumo, lineaVacia, renglonesDe } from '@/inventory/bodega/LineaInsumo.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'
import { revisaLasCantidades } from '@/ui/leerNumero.ts'
import { Selector } from '@/ui/Selector.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'
import { useTarea } from '@/ui/useTarea.ts'

interface FormularioTraspasoProps {
  readonly bodega: BodegaLeida
  readonly onEnviado: () => void
  /**
   * Handed to useEnvioUnico, whereas onEnviado is called from here and after a success alone.
   */
  readonly releer: () => unknown
}

interface FormaTraspaso {
  /**
   * Undefined until a branch is chosen; sending stops while it is.
   */
  readonly branch_id: string | undefined
  readonly notas: string
  readonly lineas: readonly LineaInsumo[]
}

/**
 * A function and not a constant, so the first render and each reset get a new lineaVacia() instead
 * of sharing one line object.
 */
const traspasoNuevo = (): FormaTraspaso => ({ branch_id: undefined, notas: '', lineas: [lineaVacia()] })

/** Sends goods from the warehouse to a branch. */
export function FormularioTraspaso({ bodega, onEnviado, releer }: FormularioTraspasoProps) {
  const { branches } = useBranch()
  const [forma, setForma] = useState(traspasoNuevo)
  const enviar = useEnvioUnico(releer)
  // Merges into the forma of the current render. Two calls in the same event would both start from
  // that one and the second would undo the first, so fields that change together belong in one
  // call.
  const cambiar = (cambios: Partial<FormaTraspaso>) => setForma({ ...forma, ...cambios })
  // Notes or a written line count as work that could be lost; a chosen branch on its own does not.
  usePreguntarPorCambios(forma.notas !== '' || forma.lineas.some(estaEscrita))

  // The checks run from the branch to the amounts to the number of items, and the first that fails
  // gives its message and ends the task before anything is sent. The task also yields the flag
  // that marks the button as busy.
  const [enviando, enviarTraspaso] = useTarea(async () => {
    if (!bodega.id || !forma.branch_id) return avisar.error('Elige la sucursal.')
    const items = renglonesDe(forma.lineas, bodega.insumos)
    // No result at all means that an amount could not be read. An empty array is truthy and passes
    // this check, so the next one catches a form with nothing filled in.
    if (!items) return avisar.error(revisaLasCantidades())
    if (items.length === 0) return avisar.error('Agrega al menos un insumo con cantidad.')
    // Each item is cut down to the two fields named here, so anything else that renglonesDe puts
    // in it stays out of the request.
    const envio = await enviar('bodega_crear_traspaso', {
      p_bodega: bodega.id,
      p_branch: forma.branch_id,
      p_notas: forma.notas,
      p_items: items.map(({ ingredient_id, cantidad }) => ({ ingredient_id, cantidad })),
    })
    if (!envio.hecho) return avisar.error(envio.mensaje)
    avisar.exito('Envío registrado. La sucursal lo confirmará al recibirlo.')
    // Runs after the failure check, so the lines are given up once the transfer is known to be
    // registered.
    setForma(traspasoNuevo())
    onEnviado()
  })

  return (
    <Tarjeta className="@container">
      {/* No form: Enter in one of its fields would send half of it. */}
      <div className="grid grid-cols-1 gap-5">
        <div>
          <h2 className="font-semibold">Enviar a sucursal</h2>
          <p className="text-sm text-pretty text-muted-foreground">
            Se descuenta de bodega al enviar. La sucursal confirma lo que llegó y entra a su inventario.
          </p>
        </div>
        <Campo etiqueta="Sucursal" className="sm:max-w-sm">
          <Selector
            valor={forma.branch_id}
            onCambio={(branch_id) => cambiar({ branch_id })}
            opciones={branches.map(({ id, name }) => ({ valor: id, etiqueta: name }))}
            placeholder="Elige sucursal"
          />
        </Campo>
        <EditorLineasInsumo
          lineas={forma.lineas}
          onCambio={(lineas) => cambiar({ lineas })}
          insumos={bodega.insumos}
          modo={{ tipo: 'traspaso', existencias: bodega.existencias }}
        />
        <AreaTexto
          aria-label="Notas"
          placeholder="Notas (opcional)"
          value={forma.notas}
          onChange={(evento) => cambiar({ notas: evento.target.value })}
          className="min-h-18"
        />
        <Button ocupado={enviando} onClick={enviarTraspaso} className="sm:justify-self-end">
          Enviar
        </Button>
      </div>
    </Tarjeta>
  )
}
