/*
 * Renders one step of the guided tour: a darkened page, a lit frame around the step's target and a
 * card with text and buttons. It holds no progress of its own; keys and buttons call alMover, and
 * the parent answers with another paso and numero. useRecuadro supplies the rectangle to light,
 * from which the frame and, on wide layouts, the card's place are worked out. It has to be
 * rendered inside a Dialog.Root, whose onOpenChange receives the closings made through the dialog
 * itself.
 */
import { ArrowRight, Menu } from 'lucide-react'
import { Dialog } from 'radix-ui'
import { useEffect, useEffectEvent } from 'react'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { useSinBarra } from '@/core/marco/navegacion/useSinBarra.ts'
import { FRASE_ATAJO, PASOS_RECORRIDO, type PasoRecorrido } from '@/core/marco/recorrido/pasosRecorrido.ts'
import { ubicarTarjeta } from '@/core/marco/recorrido/ubicarTarjeta.ts'
import { useRecuadro } from '@/core/marco/recorrido/useRecuadro.ts'
import { BotonCerrar } from '@/ui/BotonCerrar.tsx'
import { Button } from '@/ui/Button.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'
import { useRegresoDelFoco } from '@/ui/useRegresoDelFoco.ts'

interface EscenaRecorridoProps {
  readonly paso: PasoRecorrido
  /**
   * Index into PASOS_RECORRIDO, counted from 0; the card shows it plus one.
   */
  readonly numero: number
  readonly alMover: (direccion: 1 | -1) => void
  readonly alCerrar: () => void
  /** What the step explains is not on the screen. */
  readonly alFaltar: () => void
}

/** How far the light reaches beyond what it shows. */
const HOLGURA = 8

/** Each step is a new element that takes the focus, so that a screen reader reads it. */
const enfocar = (tarjeta: HTMLElement | null) => tarjeta?.focus({ preventScroll: true })

/** The darkened page, the light on what a step explains, and the card that explains it. */
export function EscenaRecorrido({ paso, numero, alMover, alCerrar, alFaltar }: EscenaRecorridoProps) {
  const sinBarra = useSinBarra()
  const devolverFoco = useRegresoDelFoco()
  useCerrarConAtras(alCerrar)
  // Without a rectangle the scene still works: the whole page is dark and the card falls back to
  // the centre or, with sinBarra, to the bottom.
  const recuadro = useRecuadro(paso, sinBarra, alFaltar)

  // An effect event sees the props of the latest render although the listener is added once. The
  // parent's alMover closes over the current step, so a handler kept from the first render would
  // move from that step every time.
  const alTeclear = useEffectEvent((evento: KeyboardEvent) => {
    // A button or link of the card answers Enter itself.
    const enControl = evento.target instanceof Element && evento.target.closest('a, button')
    // Enter moves on only when the focus is outside a link or button. Without that test, Enter on
    // the back button would go forward, because preventDefault below also cancels the click that
    // the key would cause.
    if (evento.key === 'ArrowRight' || (evento.key === 'Enter' && !enControl)) alMover(1)
    else if (evento.key === 'ArrowLeft') alMover(-1)
    else return
    // Reached only for keys that moved the tour; it keeps the arrows from scrolling the page.
    // Other keys return earlier and keep their usual effect.
    evento.preventDefault()
  })
  useEffect(() => {
    window.addEventListener('keydown', alTeclear)
    return () => window.removeEventListener('keydown', alTeclear)
  }, [])

  const { innerWidth: ancho, innerHeight: alto } = window
  // Stays undefined with sinBarra or without a rectangle; the classes of the card then place it,
  // at the bottom or in the centre.
  const lugar = !sinBarra && recuadro ? ubicarTarjeta(recuadro, { ancho, alto }) : undefined
  // The darkness is the frame's own huge shadow, so the frame's inside stays clear. A target at
  // left 100 and 200 wide gets a frame at left 92 and 216 wide; without a target the frame shrinks
  // to nothing and the shadow covers everything. Clicks outside the card are prevented from
  // closing the tour. The key on the inner div remounts it for each step, which makes the enfocar
  // ref run again.
  return (
    <Dialog.Portal>
      <div
        aria-hidden
        className={unirClases(
          'sobre-oscuro pointer-events-none fixed z-70 rounded-xl transition-all duration-300 ease-out animate-aparecer',
          recuadro
            ? 'shadow-[0_0_0_3px_var(--enfasis),0_0_28px_4px_var(--enfasis),0_0_0_100vmax_rgb(0_0_0/0.72)]'
            : 'shadow-[0_0_0_100vmax_rgb(0_0_0/0.72)]',
        )}
        style={
          recuadro
            ? {
                left: recuadro.left - HOLGURA,
                top: recuadro.top - HOLGURA,
                width: recuadro.width + 2 * HOLGURA,
                height: recuadro.height + 2 * HOLGURA,
              }
            : { left: ancho / 2, top: alto / 2, width: 0, height: 0 }
        }
      />
      <Dialog.Content
        onInteractOutside={(evento) => evento.preventDefault()}
        onCloseAutoFocus={devolverFoco}
        style={lugar}
        className={unirClases(
          'fixed z-70 rounded-2xl border bg-popover text-popover-foreground shadow-2xl outline-none',
          sinBarra ? 'inset-x-4 bottom-4 mx-auto max-w-xl' : 'w-[min(340px,calc(100vw-2rem))]',
          !sinBarra && !lugar && 'top-1/2 left-1/2 -translate-x-1/2 -translate-y-1/2',
        )}
      >
        <div key={numero} ref={enfocar} tabIndex={-1} className="p-5 outline-none animate-aparecer">
          <Explicacion paso={paso} numero={numero} sinBarra={sinBarra} />
        </div>
        <Botones numero={numero} alMover={alMover} />
        <BotonCerrar aria-label="Salir del recorrido" />
      </Dialog.Content>
    </Dialog.Portal>
  )
}

interface ExplicacionProps {
  readonly paso: PasoRecorrido
  readonly numero: number
  readonly sinBarra: boolean
}

/**
 * With sinBarra, the shortcut phrase is cut from the text by exact match, and steps that point at
 * the navigation gain a hint on where the menu is.
 */
function Explicacion({
  paso: { icono: Icono, titulo, texto, objetivo },
  numero,
  sinBarra,
}: ExplicacionProps) {
  const { company } = useTenant()
  const esUltimo = numero === PASOS_RECORRIDO.length - 1
  // The link to the restaurant's site appears on the last step only, and only when the company is
  // loaded and has a slug.
  const sitio = esUltimo && company?.slug ? urlRestaurante(company.slug) : null
  return (
    <>
      <div className="flex items-center gap-3">
        <span className="grid size-10 place-items-center rounded-xl bg-primary text-primary-foreground inset-ring inset-ring-orilla">
          <Icono className="size-5" aria-hidden />
        </span>
        <p className="text-xs text-muted-foreground">
          Paso {numero + 1} de {PASOS_RECORRIDO.length}
        </p>
      </div>
      <Dialog.Title className="mt-4 text-lg font-semibold">{titulo}</Dialog.Title>
      <Dialog.Description className="mt-1 text-sm text-pretty text-muted-foreground">
        {sinBarra ? texto.replace(FRASE_ATAJO, '') : texto}
      </Dialog.Description>
      {sinBarra && objetivo.en === 'navegacion' && (
        <p className="mt-2 flex items-center gap-2 text-sm">
          <Menu className="size-4 shrink-0" aria-hidden /> Lo encuentras en el menú, arriba a la derecha.
        </p>
      )}
      {sitio && (
        <a
          href={sitio}
          target="_blank"
          rel="noreferrer"
          className="mt-3 inline-block text-sm font-medium break-all text-enfasis underline underline-offset-4"
        >
          {sitio.replace(/^https?:\/\//, '')}
        </a>
      )}
    </>
  )
}

/**
 * On the first step the left button is a Dialog.Close, so declining ends in the parent's
 * onOpenChange. On the last step the right button still calls alMover(1), and the parent closes
 * the tour because no step follows. The bars use the step titles as React keys, so titles must be
 * unique.
 */
function Botones({ numero, alMover }: Pick<EscenaRecorridoProps, 'numero' | 'alMover'>) {
  const esUltimo = numero === PASOS_RECORRIDO.length - 1
  return (
    <div className="px-5 pb-5">
      <div aria-hidden className="flex gap-1">
        {PASOS_RECORRIDO.map(({ titulo }, indice) => (
          <span
            key={titulo}
            className={unirClases(
              'h-1 flex-1 rounded-full transition-colors',
              indice <= numero ? 'bg-enfasis' : 'bg-muted',
            )}
          />
        ))}
      </div>
      <div className="mt-4 flex justify-between gap-2">
        {numero === 0 ? (
          <Dialog.Close asChild>
            <Button variant="ghost">Ahora no</Button>
          </Dialog.Close>
        ) : (
          <Button variant="ghost" onClick={() => alMover(-1)}>
            Atrás
          </Button>
        )}
        <Button onClick={() => alMover(1)}>
          {numero === 0 ? 'Empezar' : esUltimo ? 'Terminar' : 'Siguiente'}
          {numero > 0 && !esUltimo && <ArrowRight aria-hidden />}
        </Button>
      </div>
    </div>
  )
}
