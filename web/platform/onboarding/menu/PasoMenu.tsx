/*
 * Collects dishes from typed rows and from CSV text in one draft and sends them to the
 * restaurant's menu as a single list. On submit the typed rows are checked first; then the current
 * menu is read, the shipment is prepared from it and from what an earlier attempt left in the
 * draft, and the batches go out. The draft is cleared only after the sending has succeeded, and
 * then onListo moves on. A failure on the way keeps rows, text and progress for another try.
 */
import { Camera, Plus } from 'lucide-react'
import { type SubmitEvent, useId, useMemo, useRef, useState } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { notaDePrecio } from '@/core/empresa/notaDePrecio.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { conLosDelMenu } from '@/menu/importar/conLosDelMenu.ts'
import { type EnvioDeMenu, prepararEnvio } from '@/menu/importar/EnvioDeMenu.ts'
import { enviarMenu } from '@/menu/importar/enviarMenu.ts'
import { leerMenuCsv } from '@/menu/importar/leerMenuCsv.ts'
import { avisarFallo, SOBRE_EL_PASO } from '@/platform/onboarding/avisarFallo.ts'
import { BotonesPaso } from '@/platform/onboarding/BotonesPaso.tsx'
import { FilaPlatillo } from '@/platform/onboarding/menu/FilaPlatillo.tsx'
import { ImportarCsv } from '@/platform/onboarding/menu/ImportarCsv.tsx'
import { leerMenuActual, leerPlatillosDelMenu } from '@/platform/onboarding/menu/leerMenuActual.ts'
import {
  faltaPrecio,
  leerEscritos,
  PLATILLO_VACIO,
  type PlatilloEscrito,
} from '@/platform/onboarding/menu/PlatilloEscrito.ts'
import type { PantallaDePaso } from '@/platform/onboarding/PantallaDePaso.ts'
import { useBorradorPaso } from '@/platform/onboarding/useBorradorPaso.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { ConjuntoCampos } from '@/ui/ConjuntoCampos.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface MenuEscrito {
  readonly filas: readonly PlatilloEscrito[]
  readonly csv: string
  /** What an attempt has sent so far, so that the next one doubles nothing, after a reload too. */
  readonly envio?: EnvioDeMenu
}

/**
 * All three rows are the same object, which works because a change replaces a row by a copy and
 * never writes into it.
 */
const menuVacio = (): MenuEscrito => ({ filas: Array(3).fill(PLATILLO_VACIO), csv: '' })

interface PasoMenuProps extends PantallaDePaso {
  /** Leads to where a photographed menu is read. */
  readonly onConFoto: () => void
}

/** The first dishes of a new restaurant, typed by hand, taken from a spreadsheet, or both. */
export function PasoMenu({ onListo, onSaltar, onConFoto }: PasoMenuProps) {
  const empresa = idEmpresaActual()
  const { valor, setValor, limpiar } = useBorradorPaso('menu', menuVacio)
  const { filas, csv, envio } = valor
  // Parsing depends on the text alone, so typing in the rows doesn't read a long CSV again on each
  // keystroke.
  const leido = useMemo(() => leerMenuCsv(csv), [csv])
  const { datos: actual } = useLectura({
    clave: ['menu_inicial', empresa],
    leer: () => leerMenuActual(empresa ?? ''),
    activa: empresa !== null,
  })
  // Prices are marked as wrong only after a refused attempt, so a row that is still being typed
  // doesn't turn red. From then on the marks follow the typing.
  const [intentado, setIntentado] = useState(false)
  // False at first, so that the rows of the opening page don't take the focus; once a row has been
  // asked for, each one that mounts does.
  const [pedidas, setPedidas] = useState(false)
  const botonOtro = useRef<HTMLButtonElement>(null)
  const idCategorias = useId()
  // Undefined while the menu is loading or has no categories; leerEscritos then falls back on
  // CATEGORIA_GENERAL.
  const categoriaUsual = actual?.categorias[0]
  const notaPrecio = notaDePrecio()

  // Merges into the latest draft and not into the one of this render, because agregar calls it
  // again long after the render it started from.
  const cambiar = (cambio: Partial<MenuEscrito>) => setValor((antes) => ({ ...antes, ...cambio }))

  const [guardando, guardar] = useTarea(async (evento: SubmitEvent<HTMLFormElement>) => {
    evento.preventDefault()
    // Kept now, since React clears currentTarget once the handler has returned, and the timer
    // below still needs the form.
    const formulario = evento.currentTarget
    const escritos = leerEscritos(filas, categoriaUsual)
    if ('aviso' in escritos) {
      setIntentado(true)
      // The invalid marks appear only when React has rendered intentado, so the search for the
      // first one waits for a later turn.
      setTimeout(() => formulario.querySelector<HTMLElement>('[aria-invalid=true]')?.focus())
      return avisar.error(escritos.aviso, { sobre: SOBRE_EL_PASO })
    }
    try {
      // Typed dishes go before those of the CSV. Lines with errors are not in leido.filas: they
      // are left out and don't hold up the step.
      await agregar([...escritos.filas, ...leido.filas])
      // Comes after the sending, because the draft holds the progress that a repeated attempt
      // relies on.
      limpiar()
      await onListo()
    } catch (causa) {
      avisarFallo(causa)
    }
  })

  async function agregar(platillos: Parameters<typeof prepararEnvio>[0]): Promise<void> {
    // With nothing typed or imported the step ends normally, without a request to the menu or a
    // message.
    if (platillos.length === 0) return
    if (!empresa) throw new Error('Sin empresa activa')
    // Read afresh at each attempt, and before anything is sent: the ids serve below to tell
    // updated dishes from new ones.
    const menu = await leerPlatillosDelMenu(empresa)
    let avance = conLosDelMenu(prepararEnvio(platillos, envio), menu)
    // Stored before the first batch, so that a page closed in the middle of the sending leaves the
    // prepared shipment in the draft.
    cambiar({ envio: avance })
    try {
      // The callback notes the progress in a local variable only; the finally block stores the
      // last value, whether the sending succeeded or threw.
      await enviarMenu(empresa, avance, (hasta) => {
        avance = hasta
      })
    } finally {
      // Once, since to keep a large menu after each of its batches takes longer than to send it.
      cambiar({ envio: avance })
    }
    // These are the ids from before the sending, so dishes that were just created don't count as
    // old. Of 5 dishes, 2 with an id in this set make 2 updated and 3 added.
    const habia = new Set(menu.map(({ id }) => id))
    const viejos = avance.platillos.filter(({ id }) => habia.has(id)).length
    const nuevos = platillos.length - viejos
    // A part that doesn't apply is false and is filtered out: if all dishes were there already,
    // only the updated ones are mentioned.
    avisar.exito(
      [
        (nuevos > 0 || viejos === 0) && cuantos(nuevos, 'producto agregado', 'productos agregados'),
        viejos > 0 && `${viejos} que ya ${viejos === 1 ? 'estaba, actualizado' : 'estaban, actualizados'}`,
      ]
        .filter(Boolean)
        .join(' · '),
    )
  }

  return (
    <form onSubmit={guardar} className="grid gap-5">
      <div className="grid gap-1">
        <h2 className="text-lg font-semibold">Tu menú inicial</h2>
        <p className="text-sm text-pretty text-muted-foreground">
          Agrega unos platillos para empezar
          {actual && actual.platillos > 0 && ` (ya tienes ${actual.platillos})`}. Fotos, variantes y áreas de
          cocina van después en Menú.
          {notaPrecio && ` ${notaPrecio}`}
        </p>
      </div>
      <div className="flex flex-wrap items-center justify-between gap-3 rounded-xl border p-4">
        <p className="min-w-0 grow basis-60 text-sm text-pretty">
          ¿Tienes tu menú en una foto o un PDF? Súbelo y revisa los platillos que propone. Estos pasos te
          esperan.
        </p>
        <Button variant="outline" disabled={guardando} onClick={onConFoto}>
          <Camera aria-hidden />
          Subir mi menú
        </Button>
      </div>
      {/* What is typed while the dishes are sent would go with the step. */}
      <ConjuntoCampos disabled={guardando} className="grid min-w-0 gap-5">
        <ul className="grid gap-3 empty:hidden">
          {filas.map((platillo, lugar) => (
            <FilaPlatillo
              // biome-ignore lint/suspicious/noArrayIndexKey: a row is nothing but what is typed into it
              key={lugar}
              numero={lugar + 1}
              platillo={platillo}
              categoriaUsual={categoriaUsual}
              idCategorias={idCategorias}
              precioMal={intentado && faltaPrecio(platillo)}
              recienPedida={pedidas}
              onCambiar={(cambio) =>
                cambiar({ filas: filas.map((una, i) => (i === lugar ? { ...una, ...cambio } : una)) })
              }
              onQuitar={() => {
                // Rows are keyed by place, so the later ones move up into the existing inputs and
                // the last item unmounts; no input mounts anew, and autoFocus stays quiet.
                cambiar({ filas: filas.filter((_, i) => i !== lugar) })
                // The focus stays on the row that moves up; behind the last one there is none.
                if (lugar === filas.length - 1) botonOtro.current?.focus()
              }}
            />
          ))}
        </ul>
        <datalist id={idCategorias}>
          {actual?.categorias.map((nombre) => (
            <option key={nombre} value={nombre} />
          ))}
        </datalist>
        <div className="grid gap-3">
          <p className="text-sm text-pretty text-muted-foreground">
            En categoría elige una de la lista o escribe la tuya (por ejemplo “Tacos”): se crea al guardar.
          </p>
          <Button
            ref={botonOtro}
            variant="outline"
            className="justify-self-start"
            onClick={() => {
              // Both updates land in the same render, so the new row mounts with recienPedida
              // already true and takes the focus.
              setPedidas(true)
              cambiar({ filas: [...filas, PLATILLO_VACIO] })
            }}
          >
            <Plus aria-hidden />
            Otro platillo
          </Button>
        </div>
        <ImportarCsv
          csv={csv}
          onCsv={(texto) => cambiar({ csv: texto })}
          listos={leido.filas.length}
          errores={leido.errores}
        />
      </ConjuntoCampos>
      <BotonesPaso guardando={guardando} onSaltar={onSaltar} />
    </form>
  )
}
