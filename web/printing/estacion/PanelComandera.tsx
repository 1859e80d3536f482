/*
 * Shows the state of the station it is given and lets the person at the till print a test or
 * repeat a ticket. What it displays comes from `estacion`; the panel itself keeps just the key of
 * the running action. Each print button goes through `hacer`, which sets that key, waits for the
 * printer's answer, clears the key and shows a notice. The small components below draw the warning
 * boxes, the printer lines and the rows of recent tickets.
 */
import { Check, TriangleAlert } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { destinoDeImpresora } from '@/printing/comandera/impresoraConfig.ts'
import type { ComandaReciente, EstacionComandas } from '@/printing/EstacionComandas.ts'
import { etiquetaComanda } from '@/printing/etiquetaComanda.ts'
import { ImpresoraCocinaEquipo } from '@/printing/ImpresoraCocinaEquipo.tsx'
import type { ImpresoraConfig } from '@/printing/ImpresoraConfig.ts'
import type { ResultadoImpresion } from '@/printing/imprimirComanda.ts'
import { etiquetaDestino } from '@/printing/transporte/etiquetaDestino.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'

/**
 * These two keys share the `accion` state with the keys of recent tickets, so they must differ
 * from any ticket's `clave`; otherwise two buttons would look busy at once.
 */
const PRUEBA = 'prueba'
const ULTIMA = 'ultima'

/** What this till prints for the kitchen, where, and how it went. */
export function PanelComandera({ estacion }: { readonly estacion: EstacionComandas }) {
  const { estado, general, areas, avisos, recientes } = estacion
  /** The action that runs. The other buttons wait, since they may want the same printer. */
  const [accion, setAccion] = useState<string | null>(null)

  // Runs one print action from start to notice. `cual` is the key by which the pressed button
  // knows itself as the busy one, and `textos` holds the words for either outcome. A failed print
  // is expected as a result with `ok` false.
  async function hacer(
    cual: string,
    imprimir: () => Promise<ResultadoImpresion>,
    textos: { readonly bien: string; readonly mal: string },
  ): Promise<void> {
    // Set before the wait, so that the buttons are disabled while the printer works and a second
    // press starts no second ticket.
    setAccion(cual)
    const resultado = await imprimir()
    setAccion(null)
    // The printer's own error says more than the general text, which steps in when that error is
    // empty.
    if (resultado.ok) avisar.exito(textos.bien)
    else avisar.error(resultado.error || textos.mal)
  }
  // `cual` marks the busy button and `clave` picks the ticket. They are separate because the
  // button for the last ticket passes `ULTIMA` and no `clave`, which the station's engine takes as
  // the newest one; a row passes its own key as both.
  const reimprimir = (cual: string, clave?: string) =>
    hacer(cual, () => estacion.reimprimir(clave), {
      bien: 'Comanda reimpresa',
      mal: 'No se pudo reimprimir',
    })

  // The notices do not exclude one another: the last failure can stand below a missing printer.
  // The test button is also disabled in `sin_qz`, while reprinting depends just on there being
  // recent tickets. This device's own kitchen printer is offered while the branch has no general
  // one.
  return (
    <div className="grid gap-4 text-sm">
      <div className="grid gap-1">
        <h2 className="text-base font-semibold">Comandera</h2>
        <p className="text-xs text-pretty text-muted-foreground">
          Esta Caja imprime solas las rondas de la sucursal, también las que mandan los meseros desde su
          celular. Si hay otra Caja encendida, cada comanda sale una sola vez.
        </p>
      </div>

      {estado === 'sin_qz' && (
        <Aviso>
          <p>
            Esta computadora no puede imprimir. Abre Tavrix en la app Tavrix Caja (o abre QZ Tray) para
            imprimir las comandas.
          </p>
          <Button variant="outline" className="mt-2" onClick={estacion.reintentarQz}>
            Reintentar
          </Button>
        </Aviso>
      )}
      {estado === 'sin_impresora' && (
        <Aviso>
          No hay impresora que se pueda usar desde aquí. Configúrala en Áreas de preparación (de red, o
          instalada en esta computadora) o elige abajo la impresora de cocina de este equipo.
        </Aviso>
      )}
      {estacion.ultimoFallo && <Aviso>Última falla: {estacion.ultimoFallo}</Aviso>}

      <dl className="grid grid-cols-[auto_1fr] gap-x-3 gap-y-1">
        <Impresora de="General" impresora={general} ninguna="ninguna" />
        {areas.map((area) => (
          <Impresora key={area.id} de={area.nombre} impresora={area.impresora} ninguna="usa la general" />
        ))}
      </dl>
      {avisos.length > 0 && (
        <ul className="grid gap-1 text-warning">
          {avisos.map((aviso) => (
            <li key={aviso} className="flex gap-1.5">
              <TriangleAlert className="mt-0.5 size-4 shrink-0" aria-hidden />
              {aviso}
            </li>
          ))}
        </ul>
      )}

      <Campo
        etiqueta="Imprimir aquí las comandas"
        ayuda="Apágalo en una segunda computadora que no deba imprimir."
        className="pr-16"
      >
        <Interruptor
          className="absolute top-0 right-0"
          valor={estacion.encendida}
          onCambio={estacion.cambiarEncendida}
        />
      </Campo>
      {!general && <ImpresoraCocinaEquipo />}

      <div className="flex flex-wrap gap-2 *:flex-1 *:px-3">
        <Button
          variant="outline"
          ocupado={accion === PRUEBA}
          disabled={accion !== null || estado === 'sin_qz'}
          onClick={() =>
            hacer(PRUEBA, () => estacion.imprimirPrueba(), {
              bien: 'Prueba enviada a la comandera',
              mal: 'No se pudo imprimir la prueba',
            })
          }
        >
          Imprimir prueba
        </Button>
        <Button
          variant="outline"
          ocupado={accion === ULTIMA}
          disabled={accion !== null || recientes.length === 0}
          onClick={() => reimprimir(ULTIMA)}
        >
          Reimprimir última comanda
        </Button>
      </div>

      {recientes.length > 0 && (
        <section className="grid gap-1">
          <h3 className="font-semibold">Últimas comandas de esta Caja</h3>
          <ul className="divide-y">
            {recientes.map((reciente) => (
              <Reciente
                key={reciente.clave}
                reciente={reciente}
                ocupada={accion === reciente.clave}
                quieta={accion !== null}
                onReimprimir={() => reimprimir(reciente.clave, reciente.clave)}
              />
            ))}
          </ul>
        </section>
      )}
    </div>
  )
}

/**
 * Red box for what keeps tickets from coming out; the milder notes in `avisos` have a list of
 * their own.
 */
function Aviso({ children }: { readonly children: ReactNode }) {
  return <div className="rounded-xl bg-destructive/8 p-3 text-destructive">{children}</div>
}

interface ImpresoraProps {
  readonly de: string
  readonly impresora: ImpresoraConfig | null
  /**
   * Shown when the printer has no label: the general line says there is none, while an area's line
   * says that it uses the general one.
   */
  readonly ninguna: string
}

/**
 * Gives a fragment, not a wrapper element, so that `dt` and `dd` are direct children of the
 * panel's two-column grid and line up with the other rows.
 */
function Impresora({ de, impresora, ninguna }: ImpresoraProps) {
  return (
    <>
      <dt className="text-muted-foreground">{de}:</dt>
      <dd className="min-w-0 break-words">{etiquetaDestino(destinoDeImpresora(impresora)) || ninguna}</dd>
    </>
  )
}

interface RecienteProps {
  readonly reciente: ComandaReciente
  /**
   * This row's own ticket is being printed, so its button shows the progress.
   */
  readonly ocupada: boolean
  /**
   * Some action is running, perhaps that of another row or of the test, so the button cannot be
   * pressed.
   */
  readonly quieta: boolean
  readonly onReimprimir: () => void
}

/**
 * A ticket that did not come out offers "Imprimir" instead of "Reimprimir", since no paper of it
 * is known. Its error appears as the tooltip of the row.
 */
function Reciente({ reciente, ocupada, quieta, onReimprimir }: RecienteProps) {
  const { ok, error, en, comanda } = reciente
  return (
    <li className="flex items-center gap-2 py-1" title={error}>
      {ok ? (
        <Check className="size-4 shrink-0 text-success" aria-label="Impresa" />
      ) : (
        <TriangleAlert className="size-4 shrink-0 text-destructive" aria-label="No salió" />
      )}
      <span className="min-w-0 flex-1 break-words">
        {formatearFecha(en, { hour: '2-digit', minute: '2-digit' })} · {etiquetaComanda(comanda)}
      </span>
      <Button variant="ghost" className="px-2" ocupado={ocupada} disabled={quieta} onClick={onReimprimir}>
        {ok ? 'Reimprimir' : 'Imprimir'}
      </Button>
    </li>
  )
}
