/*
 * Shows the paper-ticket settings of the current branch in a collapsible card and saves them. The
 * outer component reads the stored settings and picks between form, spinner and retry. The form
 * keeps a draft of the switch and the general printer, compares it with the stored values on every
 * render, and sends only the parts that differ. After a save the settings are read again, and a
 * changed result gives the form a new key, which starts it afresh. The list of tills beside the
 * printer is polled separately and takes no part in saving.
 */
import { useQuery } from '@tanstack/react-query'
import { ChevronDown, Printer } from 'lucide-react'
import { useId, useState } from 'react'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { TarjetaDeAjustes } from '@/kitchen/ajustes/TarjetaDeAjustes.tsx'
import { tiempoSinSenal } from '@/kitchen/ajustes/tiempoSinSenal.ts'
import type { AjusteComandera } from '@/printing/comandera/AjusteComandera.ts'
import {
  type EstacionComandera,
  estacionEnLinea,
  listarEstacionesComandera,
} from '@/printing/comandera/estacionesComandera.ts'
import { guardarComandera } from '@/printing/comandera/guardarComandera.ts'
import { impresoraEditable } from '@/printing/comandera/impresoraConfig.ts'
import { useComandera } from '@/printing/comandera/useComandera.ts'
import type { FormaImpresora } from '@/printing/FormaImpresora.ts'
import { ImpresoraComanderaEditor } from '@/printing/ImpresoraComanderaEditor.tsx'
import { imprimirPruebaComandera } from '@/printing/imprimirPruebaComandera.ts'
import { SelectorPapel } from '@/printing/selector/SelectorPapel.tsx'
import { validarImpresora } from '@/printing/selector/validarImpresora.ts'
import { columnasDe } from '@/printing/ticket/papel.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useTarea } from '@/ui/useTarea.ts'

/**
 * The list of stations is read again at this interval, so a till that starts or stops shows up
 * without reloading the page.
 */
const ENTRE_LECTURAS_MS = 30_000

/** Whether a branch's kitchen works with paper, on which printer, and which tills print for it. */
export function TarjetaComandera() {
  const { currentBranchId: branchId } = useBranch()
  // The settings are tested before cargando further down, so a reading in progress does not take
  // the form, and the draft in it, off the screen while there are settings to show.
  const { ajuste, cargando, refrescar } = useComandera(branchId)
  return (
    <TarjetaDeAjustes
      icono={Printer}
      titulo="Comandera (impresora de cocina)"
      valor={ajuste ? (ajuste.usa ? 'Encendida' : 'Apagada') : undefined}
      texto="Cada pedido y cada ronda se imprime solo en la cocina, también los que mandan los meseros desde su celular"
    >
      {branchId && ajuste ? (
        // Keyed by the settings, so that the form starts anew when somebody else has changed them.
        <Formulario key={JSON.stringify(ajuste)} branchId={branchId} ajuste={ajuste} refrescar={refrescar} />
      ) : cargando || !branchId ? (
        <Cargando />
      ) : (
        <EstadoFallido titulo="No se pudo leer la configuración" onReintentar={refrescar} />
      )}
    </TarjetaDeAjustes>
  )
}

interface FormularioProps {
  readonly branchId: string
  /**
   * The stored state. The draft is measured against it to decide what counts as changed.
   */
  readonly ajuste: AjusteComandera
  readonly refrescar: () => Promise<unknown>
}

function Formulario({ branchId, ajuste, refrescar }: FormularioProps) {
  // The stored printer in the shape the editor works with. It is worked out on every render, so
  // that the draft can be compared with it field by field.
  const guardada = impresoraEditable(ajuste.general, ajuste.anchoMm)
  // Anything but true starts the switch off. The comparison for mismoUso reads the stored value in
  // the same way, so an untouched form never counts as changed.
  const [usa, setUsa] = useState(ajuste.usa === true)
  // The initial value is taken at mount alone. Later settings reach the draft through the key set
  // by the parent, which mounts a new form; without that key the old draft would stay.
  const [forma, setForma] = useState(guardada)
  const idInterruptor = useId()
  // Null when the printer can be saved. Otherwise it is the text shown beside the button, and it
  // blocks saving even if only the switch was turned.
  const falta = validarImpresora(forma)
  const mismoUso = usa === (ajuste.usa === true)
  const mismaImpresora = mismaForma(forma, guardada)

  const [guardando, guardar] = useTarea(async () => {
    try {
      // A part left alone goes as null. Turning the switch on without touching the printer calls
      // this with (branchId, true, null), so the printer in this form, perhaps outdated by now, is
      // not sent along.
      await guardarComandera(branchId, mismoUso ? null : usa, mismaImpresora ? null : forma)
      // Awaited before the success notice, so that the stored values have been asked for again by
      // the time the person reads it.
      await refrescar()
      avisar.exito(
        usa ? 'Comandera encendida: cada pedido se imprime solo en la comandera.' : 'Comandera apagada.',
      )
    } catch (causa) {
      // Nothing resets the draft here, so what was typed stays in the form for another try.
      avisar.error(palabrasDelError(causa, 'No se pudo guardar'))
    }
  })

  // The row with the save button must stay a later sibling of the details element, because
  // peer-open reacts only to a peer that comes before it. The row shows while the details are open
  // or something has changed. With the switch on, the summary is hidden and the details cannot be
  // folded by hand; with it off, they can still be opened to set up a printer beforehand.
  return (
    <>
      <div className="flex items-start justify-between gap-4">
        <label htmlFor={idInterruptor} className="min-w-0">
          <span className="font-medium">
            Usar comandera (impresora de cocina) en lugar de la pantalla de cocina
          </span>
          <span className="mt-1 block text-sm text-pretty text-muted-foreground">
            Cada pedido se imprime solo en la comandera: una comanda por área (Cocina, Barra…) en la impresora
            de esa área. La pantalla de cocina sigue funcionando si también la quieres usar.
          </span>
        </label>
        <Interruptor id={idInterruptor} aria-label="Usar comandera" valor={usa} onCambio={setUsa} />
      </div>
      {/* Most kitchens work with screens: how paper is set up opens with the switch. */}
      <details open={usa} className="group peer">
        <summary
          className={unirClases(
            '-mb-3 flex min-h-11 cursor-pointer list-none items-center justify-between gap-4 border-t pt-2 font-medium group-open:mb-2 [&::-webkit-details-marker]:hidden',
            usa && 'hidden',
          )}
        >
          Impresora general y quién imprime
          <ChevronDown aria-hidden className="size-4 text-muted-foreground group-open:rotate-180" />
        </summary>
        <div className="grid items-start gap-x-10 gap-y-6 pt-5 lg:grid-cols-2">
          <section className="grid gap-4">
            <div>
              <h3 className="font-sans font-medium">Impresora general</h3>
              <p className="mt-1 text-sm text-pretty text-muted-foreground">
                Aquí salen los platillos sin área y los de las áreas que no tienen impresora propia (cada área
                se configura arriba, en su tarjeta). Si no eliges una, cada Caja usa su impresora de cocina.
              </p>
            </div>
            <ImpresoraComanderaEditor
              idBase="comandera-general"
              etiquetaNinguna="La de cocina de cada Caja"
              valor={forma}
              onChange={setForma}
              onProbar={(destino, anchoMm) => imprimirPruebaComandera(destino, columnasDe(anchoMm))}
            />
            {!forma.tipo && (
              <SelectorPapel
                id="comandera-ancho-sucursal"
                ancho={forma.anchoMm}
                onCambio={(anchoMm) => setForma({ ...forma, anchoMm })}
              />
            )}
            <p className="text-sm text-pretty text-muted-foreground">
              "Imprimir prueba" sale desde esta computadora (necesita la app Tavrix Caja, o QZ Tray en el
              navegador).
            </p>
          </section>
          <QuienImprime branchId={branchId} usa={usa} />
        </div>
      </details>
      <div
        className={unirClases(
          'flex-wrap items-center justify-end gap-3 peer-open:flex',
          mismoUso && mismaImpresora ? 'hidden' : 'flex',
        )}
      >
        {falta && <p className="text-sm text-destructive">{falta}</p>}
        <Button
          ocupado={guardando}
          disabled={falta !== null || (mismoUso && mismaImpresora)}
          onClick={guardar}
        >
          Guardar
        </Button>
      </div>
    </>
  )
}

/**
 * Compares with ===, so the fields have to be plain values; a nested object would count as changed
 * after every copy. Only the fields of the first argument are walked. A draft with anchoMm 58
 * against a stored 80 gives false, which enables saving.
 */
function mismaForma(una: FormaImpresora, otra: FormaImpresora): boolean {
  return (Object.keys(una) as (keyof FormaImpresora)[]).every((campo) => una[campo] === otra[campo])
}

/**
 * Here usa is the switch as it stands in the draft, so the warning that no till is printing
 * appears as soon as it is turned on, before saving.
 */
function QuienImprime({ branchId, usa }: { readonly branchId: string; readonly usa: boolean }) {
  const { currentBranch } = useBranch()
  // Until the first answer the data is undefined, and neither message is shown: an unread list
  // must not pass for an empty one. An empty list brings up the hint to open the app and, with the
  // switch on, the warning as well.
  const { data: estaciones } = useQuery({
    queryKey: ['comandera-estaciones', branchId],
    queryFn: () => listarEstacionesComandera(branchId),
    refetchInterval: ENTRE_LECTURAS_MS,
  })
  return (
    <section className="grid gap-3">
      <div>
        <h3 className="font-sans font-medium">Quién imprime en {currentBranch?.name}</h3>
        <p className="mt-1 text-sm text-pretty text-muted-foreground">
          Los celulares y tablets no imprimen: imprime la Caja de la sucursal (la app Tavrix Caja, o un
          navegador con QZ Tray) con la pantalla de Caja abierta. Si hay dos Cajas encendidas, cada comanda
          sale una sola vez.
        </p>
      </div>
      {estaciones?.length === 0 && (
        <p className="text-sm text-warning">
          Ninguna Caja ha impreso comandas todavía. Abre la app Tavrix Caja en la computadora de la sucursal.
        </p>
      )}
      <ul className="grid gap-2 text-sm">
        {estaciones?.map((estacion) => (
          <li key={estacion.device_id} className="flex gap-2">
            <span
              aria-hidden
              className={unirClases(
                'mt-1.5 size-2.5 shrink-0 rounded-full',
                estacionEnLinea(estacion) ? 'bg-success' : 'bg-muted-foreground/50',
              )}
            />
            <span className="min-w-0 break-words">
              <b className="font-medium">{estacion.nombre || 'Caja'}</b> {describirEstacion(estacion)}
            </span>
          </li>
        ))}
      </ul>
      {usa && estaciones && !estaciones.some((estacion) => estacionEnLinea(estacion)) && (
        <p className="text-sm text-destructive">
          Ahora mismo ninguna Caja está imprimiendo: las comandas no saldrán hasta que abras una.
        </p>
      )}
    </section>
  )
}

/**
 * Joins what is known about a till, leaving out missing parts so that no separator is left
 * dangling. A till last seen 90 minutes ago with a printer called Barra reads "apagada (hace 2 h)
 * · Barra". The stored estado is shown only while the till is online, since it would be outdated
 * afterwards.
 */
function describirEstacion(estacion: EstacionComandera): string {
  const estado = estacionEnLinea(estacion)
    ? ['en línea', estacion.estado?.replace('_', ' ')]
    : [`apagada (${tiempoSinSenal(estacion.visto_en, ahoraServidor())})`]
  return [...estado, estacion.impresora].filter(Boolean).join(' · ')
}
