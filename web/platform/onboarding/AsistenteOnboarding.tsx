/*
 * Leads a new restaurant through its first steps, one screen at a time, with the progress above. A
 * step that reports itself done is saved first and only then marked in the local state, after
 * which the next one is shown; a skipped step moves on without saving. There are two ways out:
 * finishing, which is saved on the server, and postponing, which is not saved through that call.
 * Both only set `destino`, and an effect does the navigating once the steps have given up their
 * place in the history.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { LogoRestaurante } from '@/core/empresa/LogoRestaurante.tsx'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { avisarFallo, retirarFallo } from '@/platform/onboarding/avisarFallo.ts'
import { conPasoHecho, type EstadoOnboarding } from '@/platform/onboarding/EstadoOnboarding.ts'
import { PasoEquipo } from '@/platform/onboarding/equipo/PasoEquipo.tsx'
import { guardarPasoOnboarding } from '@/platform/onboarding/guardarPasoOnboarding.ts'
import { ListaDePasos } from '@/platform/onboarding/ListaDePasos.tsx'
import { PasoMenu } from '@/platform/onboarding/menu/PasoMenu.tsx'
import { OcultarAsistente } from '@/platform/onboarding/OcultarAsistente.tsx'
import type { PantallaDePaso } from '@/platform/onboarding/PantallaDePaso.ts'
import { PasoListo } from '@/platform/onboarding/PasoListo.tsx'
import { PasoNegocio } from '@/platform/onboarding/PasoNegocio.tsx'
import { type IdPaso, PASOS_ONBOARDING, pasoSiguiente } from '@/platform/onboarding/pasosOnboarding.ts'
import { posponerPrimerosPasos } from '@/platform/onboarding/posponerPrimerosPasos.ts'
import { PasoSucursal } from '@/platform/onboarding/sucursal/PasoSucursal.tsx'
import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { Button } from '@/ui/Button.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

export function AsistenteOnboarding({ inicial }: { readonly inicial: EstadoOnboarding }) {
  const { refresh } = useTenant()
  const navigate = useNavigate()
  // The prop is only the starting value; from here on the wizard keeps its own copy, and a later
  // change of `inicial` does not reach it.
  const [estado, setEstado] = useState(inicial)
  // What is stored is the last step left behind, so the wizard opens on the one after it.
  const [paso, setPaso] = useState(() => pasoSiguiente(inicial.onboarding.paso))
  const [terminando, setTerminando] = useState(false)
  const [destino, setDestino] = useState<string | null>(null)
  // A ref and not state, because it changes at once: two calls before the next render would both
  // still see `terminando` as false.
  const enCamino = useRef(false)
  // The second half of a double tap would skip the next step too, or end the wizard for good.
  const recienLlegado = useRecienLlegado(500, paso)
  const region = useRef<HTMLElement>(null)
  // The step last shown. It starts equal to `paso`, so opening the wizard neither scrolls nor
  // takes the focus; only a change of step does.
  const mostrado = useRef(paso)

  useEffect(() => {
    if (mostrado.current === paso) return
    mostrado.current = paso
    retirarFallo()
    window.scrollTo(0, 0)
    // The focus moves to the new step so that a keyboard or screen reader goes on from there,
    // without scrolling away from the top just reached.
    region.current?.focus({ preventScroll: true })
  }, [paso])

  useEffect(() => {
    if (!destino) return
    // The steps' place in the way back goes first, or the back button would lead from there to here.
    const reloj = setTimeout(() => navigate(destino, { replace: true }))
    return () => clearTimeout(reloj)
  }, [destino, navigate])

  async function registrar(hecho: IdPaso): Promise<void> {
    try {
      await guardarPasoOnboarding(hecho)
    } catch (error) {
      // A failure is shown and the step stays as it was. The promise resolves all the same, so
      // whoever awaits it cannot tell a failure from a success.
      return avisarFallo(error)
    }
    // Built on the current state and not on the one from before the wait, or a change made during
    // the save would be lost.
    setEstado((actual) => conPasoHecho(actual, hecho, new Date().toISOString()))
    // Whoever went to another step while this one was being saved is left there.
    setPaso((actual) => (actual === hecho ? pasoSiguiente(hecho) : actual))
  }

  /** Ends the first steps for good and goes where the person wants to work. */
  async function terminar(adonde = '/pos/dashboard'): Promise<void> {
    if (enCamino.current) return
    enCamino.current = true
    setTerminando(true)
    try {
      await guardarPasoOnboarding('listo', true)
      // Awaited before the destination is set, so nobody leaves with the old tenant data. If it
      // fails, the catch treats it like a failed save and another try saves `listo` again.
      await refresh()
      setDestino(adonde)
    } catch (error) {
      avisarFallo(error)
      // Released only on failure; after a success the lock holds until the wizard is gone, and a
      // late tap does nothing.
      enCamino.current = false
      setTerminando(false)
    }
  }

  /** Leaves the first steps for now; what was typed into them is there afterwards. */
  function omitir(adonde = '/pos/dashboard'): void {
    posponerPrimerosPasos(estado.company_id)
    setDestino(adonde)
  }

  // Counted from 1, so `lugar - 2` is the index of the step before: on the third step it is 1, the
  // second entry. On the first it is -1, which gives undefined and so no step to go back to.
  const lugar = PASOS_ONBOARDING.findIndex(({ id }) => id === paso) + 1
  const anterior = PASOS_ONBOARDING[lugar - 2]?.id
  // The second argument is falsy on the first step and as soon as a destination is set, and
  // otherwise the id of the step. The change on leaving is what lets the navigation above wait for
  // the history to be cleared.
  useCerrarConAtras(() => anterior && setPaso(anterior), anterior && !destino && paso)
  const titulo = PASOS_ONBOARDING[lugar - 1]?.titulo
  // The current step counts as walked: the third of five shows 60, and the last shows 100 before
  // it is finished.
  const avance = Math.round((lugar / PASOS_ONBOARDING.length) * 100)
  const cuenta = `Paso ${lugar} de ${PASOS_ONBOARDING.length}`

  const pantalla: PantallaDePaso = {
    onListo: () => registrar(paso),
    onSaltar: () => setPaso(pasoSiguiente(paso)),
  }
  // Functions and not elements, so that only the current screen is created. The Record makes the
  // compiler ask for a screen whenever an id is added to IdPaso.
  const pantallas: Record<IdPaso, () => ReactNode> = {
    negocio: () => <PasoNegocio {...pantalla} estado={estado} onCambio={setEstado} />,
    sucursal: () => <PasoSucursal {...pantalla} contact={estado.contact} />,
    // Leaving for the photo import postpones the wizard and does not finish it.
    menu: () => <PasoMenu {...pantalla} onConFoto={() => omitir('/pos/sitio-web?tab=ia&de=bienvenida')} />,
    equipo: () => <PasoEquipo {...pantalla} estado={estado} />,
    // The last screen gets no `onListo` or `onSaltar`; it ends through `terminar`, which can take
    // another destination from it.
    listo: () => <PasoListo slug={estado.slug} terminando={terminando} onTerminar={terminar} />,
  }

  // The header's button wraps `omitir` in an arrow, or the click event would arrive as the
  // destination. Hiding the wizard runs `terminar` and so ends it for good, unlike postponing.
  // Just after a change of step the section ignores the pointer, though not the keyboard.
  return (
    <div className="mx-auto grid max-w-2xl grid-cols-1 gap-6 px-4 pt-3 pb-10 sm:px-6 sm:pt-6">
      <header className="flex items-center justify-between gap-4">
        <LogoRestaurante className="h-9 w-auto max-w-40" textClassName="min-w-0 truncate" />
        <Button variant="ghost" className="-mr-3 text-muted-foreground" onClick={() => omitir()}>
          Omitir por ahora
        </Button>
      </header>
      <main className="grid grid-cols-1 gap-6">
        <div className="grid gap-1">
          <h1 className="font-display text-2xl font-semibold">Bienvenido a Tavrix</h1>
          <p className="text-pretty wrap-anywhere text-muted-foreground sm:text-balance">
            Deja listo {estado.nombre} en unos minutos. Puedes saltar cualquier paso y volver después.
          </p>
        </div>
        <div className="grid gap-3">
          <p className="flex justify-between gap-4 text-sm font-medium">
            <span>
              {cuenta} · {titulo}
            </span>
            <span className="tabular-nums">{avance}%</span>
          </p>
          <BarraAvance valor={avance} aria-label="Avance del asistente" aria-valuetext={cuenta} />
          <ListaDePasos paso={paso} hechos={estado.onboarding.hechos ?? {}} onElegir={setPaso} />
        </div>
        <section
          ref={region}
          tabIndex={-1}
          aria-label={`${cuenta}: ${titulo}`}
          className={unirClases('outline-none', recienLlegado && 'pointer-events-none')}
        >
          {pantallas[paso]()}
        </section>
      </main>
      <OcultarAsistente terminando={terminando} onOcultar={() => void terminar()} />
    </div>
  )
}
