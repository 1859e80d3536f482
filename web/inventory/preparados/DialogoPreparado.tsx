/*
 * Shows the form that creates or edits a preparation and sends it to be stored. Three pieces of
 * state move together: `antes` is the form as last read, `forma` is what is typed now, and
 * `destino` holds the ids and the stored copy that a save goes out with. Saving first turns the
 * typed text into numbers and stops at the first thing missing. When `esCambio` recognises the
 * failure, the preparation is read again, the typing is merged into it, and the dialog stays open
 * for another save.
 */
import { useState } from 'react'
import { CON_LO_DE_LOS_DOS } from '@/core/colecciones/cambios.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { esCambio, useLoVisto } from '@/core/pedidos/useLoVisto.tsx'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { type IngredienteSucursal, OPCIONES_UNIDAD } from '@/inventory/insumos/IngredienteSucursal.ts'
import type { ClaseDePreparado } from '@/inventory/preparados/ClaseDePreparado.ts'
import { guardarPreparado } from '@/inventory/preparados/guardarPreparado.ts'
import {
  componentesDe,
  costoDeComponentes,
  type FormaPreparado,
  formaDePreparado,
  leerPreparado,
  type PreparadoLeido,
  preparadoConCambios,
  preparadoVacio,
} from '@/inventory/preparados/Preparado.ts'
import { RenglonesPreparado } from '@/inventory/preparados/RenglonesPreparado.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { CampoCantidad } from '@/ui/CampoCantidad.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { leerNumero } from '@/ui/leerNumero.ts'
import { Selector } from '@/ui/Selector.tsx'

interface PreparadoPorEditar {
  readonly id: string
  /**
   * Null where the ingredient that it makes is gone; `destino` keeps that null instead of
   * inventing an id.
   */
  readonly resultado: string | null
  readonly leido: PreparadoLeido
}

interface DialogoPreparadoProps {
  readonly clase: ClaseDePreparado
  /** Null makes a new one. */
  readonly preparado: PreparadoPorEditar | null
  /**
   * The whole list, because costs are looked up in it. Only the line selectors get it narrowed to
   * the types in `clase.admite`.
   */
  readonly ingredientes: readonly IngredienteSucursal[]
  /** The preparation as it is stored now. */
  readonly releer: (id: string) => Promise<PreparadoPorEditar | undefined>
  /**
   * Called after a save that returns, even one that returns a failure, so it must not be taken as
   * a sign of success.
   */
  readonly onGuardado: () => void
  readonly onCerrar: () => void
}

export function DialogoPreparado({
  clase,
  preparado,
  ingredientes,
  releer,
  onGuardado,
  onCerrar,
}: DialogoPreparadoProps) {
  // The base of the merge. It has to be the form as it was read, since only differences between it
  // and `forma` count as typed here.
  const [antes, setAntes] = useState(() => (preparado ? formaDePreparado(preparado.leido) : preparadoVacio()))
  const [forma, setForma] = useState(antes)
  // The ids of a new preparation are made once per dialog, so a second try after a lost answer
  // names the same preparation and `releer` can find it.
  const [destino, setDestino] = useState(() => ({
    id: preparado?.id ?? nuevoUuid(),
    resultado: preparado ? preparado.resultado : nuevoUuid(),
    leido: preparado?.leido ?? null,
  }))
  const { volverAVer, aviso } = useLoVisto(async () => {
    const ahora = await releer(destino.id)
    if (!ahora) return
    const suya = formaDePreparado(ahora.leido)
    // A merge of three forms: if `antes` yields "500", "600" was typed, and the stored name has
    // changed meanwhile, the result has the new name and "600".
    setForma(preparadoConCambios(suya, forma, antes))
    setAntes(suya)
    // From here on `leido` is what was just read, so the next save is an update compared with that
    // copy, even in a dialog that was opened for a new preparation.
    setDestino(ahora)
    return CON_LO_DE_LOS_DOS
  })
  const cambiar = (cambios: Partial<FormaPreparado>) => setForma({ ...forma, ...cambios })

  async function guardar(): Promise<void> {
    const escrito = leerPreparado(forma, ingredientes, clase.falta)
    if (typeof escrito === 'string') return avisar.error(escrito)
    try {
      const falla = await guardarPreparado(clase, destino, escrito)
      // The list is read again: the preparation may be stored although no answer came.
      onGuardado()
      // Must come before the general failure, because a change also arrives as a `falla` and would
      // otherwise end as a plain error message.
      if (esCambio(falla?.causa)) return await volverAVer()
      if (falla) return avisar.error(falla.mensaje, { descripcion: mensajeDeError(falla.causa) })
      avisar.exito(`${clase.sujeto} "${escrito.nombre}" ${preparado ? 'actualizada' : 'creada'} exitosamente`)
      onCerrar()
    } catch (causa) {
      // Also reached when reading again throws. The dialog stays open and keeps what was typed.
      console.error(clase.falla.inesperada, causa)
      avisar.error(clase.falla.inesperada)
    }
  }

  const rinde = leerNumero(forma.rinde)
  const componentes = componentesDe(forma.renglones)
  // The same functions that `leerPreparado` uses, so the cost on screen is the one that is saved.
  // A total of 32 over a yield of 500 shows 0.064 per unit; a yield that is not above 0 hides the
  // section, which avoids dividing by it.
  const total = costoDeComponentes(componentes, ingredientes)
  return (
    <DialogoFormulario
      titulo={`${preparado ? 'Editar' : 'Nueva'} ${clase.nombre}`}
      descripcion={clase.descripcion}
      accion={preparado ? 'Guardar Cambios' : clase.crear}
      soloBoton
      onEnviar={guardar}
      onCerrar={onCerrar}
      className="gap-6"
    >
      {aviso}
      <fieldset className="grid min-w-0 gap-4">
        <div>
          <legend className="font-medium">Resultado</legend>
          <p className="text-sm text-muted-foreground">{clase.resultado}</p>
        </div>
        <Campo etiqueta="Nombre del resultado *">
          <Entrada
            autoFocus={!preparado}
            placeholder={clase.ejemplo}
            value={forma.nombre}
            onChange={(evento) => cambiar({ nombre: evento.target.value })}
          />
        </Campo>
        <div className="grid grid-cols-2 gap-4">
          <CampoCantidad
            etiqueta="Cantidad que produce"
            valor={forma.rinde}
            onCambio={(escrita) => cambiar({ rinde: escrita })}
          />
          <Campo etiqueta="Unidad">
            <Selector
              valor={forma.unidad}
              onCambio={(unidad) => cambiar({ unidad })}
              opciones={OPCIONES_UNIDAD}
            />
          </Campo>
        </div>
      </fieldset>
      <RenglonesPreparado
        titulo={clase.entradas[0]}
        descripcion={clase.entradas[1]}
        renglones={forma.renglones}
        onCambio={(renglones) => cambiar({ renglones })}
        ingredientes={ingredientes.filter(({ type }) => clase.admite.some((tipo) => tipo === type))}
      />
      {componentes.length > 0 && rinde > 0 && (
        <section className="grid gap-1 rounded-xl bg-muted px-4 py-3 text-sm tabular-nums">
          <h3 className="font-medium">Costo Calculado</h3>
          {clase.costos(total, total / rinde, forma.unidad).map(([que, cuanto]) => (
            <p key={que} className="flex justify-between gap-4">
              <span className="text-muted-foreground">{que}</span>
              <span className="font-semibold">{cuanto}</span>
            </p>
          ))}
        </section>
      )}
      <Campo etiqueta={clase.notas[0]}>
        <AreaTexto
          placeholder={clase.notas[1]}
          value={forma.notas}
          onChange={(evento) => cambiar({ notas: evento.target.value })}
        />
      </Campo>
    </DialogoFormulario>
  )
}
