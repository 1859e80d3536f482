/*
 * Lays out the administration of the public site as a row of tabs with one part below. The open
 * tab comes from useTabParam and is resolved by pestanaSitio; the heading line, the marked button
 * and the content all follow from that result. A change of tab first asks whether unsaved input
 * may be lost. Only the open part is mounted.
 */
import { Globe } from 'lucide-react'
import { lazy, Suspense } from 'react'
import { Link, useSearchParams } from 'react-router'
import { BibliotecaMedios } from '@/builder/biblioteca/BibliotecaMedios.tsx'
import { DominioPropio } from '@/builder/dominios/DominioPropio.tsx'
import { LanzadorEditor } from '@/builder/LanzadorEditor.tsx'
import { type IdPestanaSitio, PESTANAS_SITIO, pestanaSitio } from '@/builder/pestanasSitio.ts'
import { EditorTextosSitio } from '@/builder/textos/EditorTextosSitio.tsx'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { unirClases } from '@/ui/unirClases.ts'
import { puedePerderse } from '@/ui/usePreguntarAlSalir.ts'

/**
 * Loaded only when its tab is opened, so the other tabs do not carry its code.
 */
const SitioIA = lazy(() => import('@/builder/ia/SitioIA.tsx'))

/**
 * Used as the ref of the tab row, so React calls it with the element once that is mounted. It
 * stands outside the component to stay the same function: a new one on each render would be called
 * again each time and scroll the row back.
 */
function enmarcar(partes: HTMLElement) {
  // A link may lead to a part beyond the edge.
  partes.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest', inline: 'center' })
  // The result goes back to React, which from version 19 on calls a function returned by a ref as
  // its cleanup.
  return mostrarQueSigue(partes)
}

/** The restaurant's public site for its administration: design, pictures, texts and address. */
export default function SitioWeb() {
  const [tab, fijarTab] = useTabParam('editor')
  // `tab` is the raw value. Everything below compares with `abierta.id`, so the marked button and
  // the content cannot differ.
  const abierta = pestanaSitio(tab)
  // With `de=bienvenida` in the address, a way back to the first steps is shown above the content.
  const deLosPrimerosPasos = useSearchParams()[0].get('de') === 'bienvenida'

  // Pressing the open tab does nothing and asks nothing, because the first condition already ends
  // it. For another tab the question comes first, and a no leaves everything in place.
  async function abrir(id: IdPestanaSitio) {
    // With a tab goes what was typed into it.
    if (id !== abierta.id && (await puedePerderse())) fijarTab(id)
  }

  return (
    <Layout>
      <PageHeader
        titulo="Sitio web"
        icono={Globe}
        descripcion="Diseño, textos y dominio de tu sitio para clientes"
      />
      <nav
        ref={enmarcar}
        aria-label="Partes del sitio web"
        className="flex gap-1 overflow-x-auto shadow-[inset_0_-1px_hsl(var(--border))] [scrollbar-width:none] [&::-webkit-scrollbar]:hidden"
      >
        {PESTANAS_SITIO.map(({ id, etiqueta, icono: Icono }) => (
          <button
            key={id}
            type="button"
            aria-current={id === abierta.id ? 'page' : undefined}
            onClick={() => void abrir(id)}
            className={unirClases(
              `inline-flex h-11 items-center gap-2 border-b-2 border-transparent px-3 text-sm font-medium whitespace-nowrap
               text-muted-foreground hover:text-foreground focus-visible:-outline-offset-2`,
              id === abierta.id && 'border-enfasis text-foreground',
            )}
          >
            <Icono aria-hidden className="size-4" />
            {etiqueta}
          </button>
        ))}
      </nav>
      <p className="pt-4 pb-5 text-sm text-muted-foreground">{abierta.resumen}</p>
      {deLosPrimerosPasos && (
        <p className="mb-4 flex max-w-4xl flex-wrap items-center justify-between gap-x-4 gap-y-1 rounded-xl bg-muted px-4 py-1.5 text-sm">
          Tus primeros pasos te esperan.
          <Button asChild variant="link" className="px-0">
            <Link to="/pos/bienvenida">Volver a ellos</Link>
          </Button>
        </p>
      )}
      <Contenido id={abierta.id} />
    </Layout>
  )
}

function Contenido({ id }: { readonly id: IdPestanaSitio }) {
  const { company } = useTenant()
  // The session's company goes before the tenant's. Null means that neither is known yet.
  const empresa = useAuth().companyId ?? company?.id ?? null
  switch (id) {
    case 'editor':
      // Takes null as well: the launcher then shows its card with the button disabled. The library
      // below needs a company, so it waits instead.
      return <LanzadorEditor empresa={empresa} />
    case 'medios':
      return empresa ? <BibliotecaMedios empresa={empresa} /> : <Cargando />
    case 'ia':
      // The boundary lies around this part only, so the tabs stay visible while its code loads.
      return (
        <Suspense fallback={<Cargando />}>
          <SitioIA />
        </Suspense>
      )
    case 'textos':
      return <EditorTextosSitio />
    case 'dominio':
      return <DominioPropio />
  }
}
