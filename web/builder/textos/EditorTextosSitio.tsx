/*
 * Draws the form for a restaurant's texts, and holds it back until there is something to edit. The
 * outer component waits for the company, its content and the copies left unsaved, then mounts
 * `Formulario`. That one takes a single `edicion` from `useTextosSitio` and hands it to the fields
 * and lists, which write into the same edited copy; submitting the form is what sends that copy to
 * be stored. The design that was published decides which notes some of the sections carry.
 */
import type { SubmitEvent } from 'react'
import { AYUDA_DE_FORMATO, CampoDeTextos } from '@/builder/textos/CampoDeTextos.tsx'
import { FaltaEnElSitio } from '@/builder/textos/FaltaEnElSitio.tsx'
import { ImagenParaCompartir } from '@/builder/textos/ImagenParaCompartir.tsx'
import { ListaPreguntas } from '@/builder/textos/ListaPreguntas.tsx'
import { ListaValores } from '@/builder/textos/ListaValores.tsx'
import { useCopiaDeTextos, useTextosSitio } from '@/builder/textos/useTextosSitio.ts'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { useContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { seccionesVisibles, tieneSecciones } from '@/site/documento/seccionesVisibles.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BarraGuardar } from '@/ui/BarraGuardar.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

/** The texts of the site beside its design. What could not be read cannot be edited either: saved, it would be gone. */
export function EditorTextosSitio() {
  const { company } = useTenant()
  const { content, isLoading, isError, refetch } = useContenidoEmpresa()
  // Called before the early returns, as hooks must run in the same order at each render. While the
  // company is unknown it gives false.
  const copiaLista = useCopiaDeTextos(company?.id)
  if (isError) {
    return <EstadoFallido titulo="No pudimos leer los textos de tu sitio" onReintentar={refetch} />
  }
  // `useTextosSitio` looks for an unsaved copy in its first render alone. A form mounted before
  // `copiaLista` is true would miss what was being recovered, and start from the stored texts.
  if (isLoading || !company || !copiaLista) return <Cargando />
  // The key makes another company start with a form of its own. Without it the hook's state,
  // including the unsaved copy picked up for the first company, would stay in place under the
  // second.
  return <Formulario key={company.id} empresa={company} contenido={content} />
}

interface FormularioProps {
  readonly empresa: Empresa
  /**
   * The content as it was read. It is the base the edits are compared with, and its `sitio` tells
   * which sections the published design shows; typing in the form does not change it.
   */
  readonly contenido: ContenidoEmpresa
}

function Formulario({ empresa, contenido }: FormularioProps) {
  const { edicion, hayCambios, guardando, guardar, descartar } = useTextosSitio(empresa.id, contenido)
  // Stands between the form and `guardar`: a text marked as too long stops the save here, before
  // anything is read or written.
  function enviar(evento: SubmitEvent<HTMLFormElement>): void {
    // The form is `noValidate`, so the browser blocks nothing by itself. The selector asks whether
    // the attribute is there, not what it says: `aria-invalid="false"` would match too, so a
    // textarea that is fine must not carry it. With several marked, the first in the document is
    // the one found.
    const demasiado = evento.currentTarget.querySelector<HTMLElement>('textarea[aria-invalid]')
    // `guardar` prevents the browser's own submit itself, so this path does not have to. `void`
    // drops the promise, as failures are reported inside the task.
    if (!demasiado) return void guardar(evento)
    // `guardar` is not reached on this path, so the native submit has to be stopped here;
    // otherwise the browser would load the page anew.
    evento.preventDefault()
    demasiado.focus()
    avisar.error('Un texto es más largo de lo que cabe. Acórtalo para guardar.')
  }
  // `ruta` is put right behind the site's address and so begins with a slash, as in `/nosotros`.
  // The link opens another tab, which leaves the form and its unsaved texts where they are.
  const ver = (ruta: string) => (
    <a
      href={`${urlRestaurante(empresa.slug)}${ruta}`}
      target="_blank"
      rel="noreferrer"
      className="font-medium text-enfasis underline underline-offset-4"
    >
      Ver
    </a>
  )
  // A published design has a heading of its own, and the questions only where somebody has put them.
  const conDiseno = tieneSecciones(contenido.sitio)
  // Empty also when there is no design at all, which is why it is read only together with
  // `conDiseno`. A design showing just `hero` gives `['hero']`: the questions then carry the
  // notice that they are not seen. Without a design the list is `[]` too, but the questions keep
  // their usual description.
  const seVen = conDiseno ? seccionesVisibles(contenido.sitio).map(({ seccion }) => seccion.tipo) : []
  return (
    <form onSubmit={enviar} noValidate className="grid max-w-3xl grid-cols-1 gap-8 sm:gap-5">
      <Seccion
        titulo="Inicio"
        descripcion={
          conDiseno ? (
            <FaltaEnElSitio
              seccion="hero"
              enlace={seVen.includes('hero') ? 'Editar la portada' : 'Agregar la portada'}
            >
              Este encabezado ya no se ve en tu sitio: el diseño que publicaste lleva su propia portada.
            </FaltaEnElSitio>
          ) : (
            'El encabezado grande de la página principal. Vacío = “Bienvenido”, el nombre del restaurante y un texto genérico.'
          )
        }
      >
        <CampoDeTextos edicion={edicion} parte="hero" campo="kicker" etiqueta="Frase pequeña" maximo={80} />
        <CampoDeTextos
          edicion={edicion}
          parte="hero"
          campo="title"
          etiqueta="Título"
          maximo={120}
          ejemplo={empresa.name}
        />
        <CampoDeTextos
          edicion={edicion}
          parte="hero"
          campo="subtitle"
          etiqueta="Texto"
          maximo={400}
          filas={2}
        />
      </Seccion>
      <Seccion titulo="Nosotros" descripcion={<>Su historia y lo que los distingue. {ver('/nosotros')}</>}>
        <div className="grid items-start gap-4 @xl:grid-cols-2">
          <CampoDeTextos
            edicion={edicion}
            parte="about"
            campo="title"
            etiqueta="Título"
            maximo={120}
            ejemplo={empresa.name}
          />
          <CampoDeTextos edicion={edicion} parte="about" campo="subtitle" etiqueta="Subtítulo" maximo={300} />
        </div>
        <CampoDeTextos
          edicion={edicion}
          parte="about"
          campo="body"
          etiqueta="Historia"
          maximo={10_000}
          filas={6}
          ayuda={AYUDA_DE_FORMATO}
        />
        <ListaValores edicion={edicion} />
      </Seccion>
      <Seccion
        titulo="Preguntas frecuentes"
        descripcion={
          conDiseno && !seVen.includes('faq') ? (
            <FaltaEnElSitio seccion="faq" enlace="Agregar la sección">
              No se ven en tu sitio ni en Google: el diseño que publicaste no tiene la sección «Preguntas
              frecuentes».
            </FaltaEnElSitio>
          ) : (
            <>Aparecen en la página principal (y le sirven a Google). {ver('/')}</>
          )
        }
      >
        <ListaPreguntas edicion={edicion} />
      </Seccion>
      <Seccion
        titulo="Aviso de privacidad"
        descripcion={
          <>
            Vacío = el aviso genérico de Tavrix con sus datos. Si tienen uno propio (revisado por su abogado),
            pégalo aquí. {ver('/privacidad')}
          </>
        }
      >
        <CampoDeTextos
          edicion={edicion}
          parte="privacy"
          campo="body"
          etiqueta="Texto del aviso"
          maximo={40_000}
          filas={10}
          ayuda={AYUDA_DE_FORMATO}
        />
        <CampoDeTextos
          edicion={edicion}
          parte="privacy"
          campo="updated_label"
          etiqueta="Última actualización"
          maximo={60}
          ejemplo="Ej. 1 de enero de 2027"
        />
      </Seccion>
      <Seccion
        titulo="Buscadores y redes (SEO)"
        descripcion="Cómo se ve el sitio en Google y al compartir la liga por WhatsApp o Facebook."
      >
        <CampoDeTextos
          edicion={edicion}
          parte="seo"
          campo="title"
          etiqueta="Título de la página principal"
          maximo={70}
          ayuda={`Máximo 70 caracteres. Se le agrega “| ${empresa.name || 'tu restaurante'}”.`}
        />
        <CampoDeTextos
          edicion={edicion}
          parte="seo"
          campo="description"
          etiqueta="Descripción"
          maximo={320}
          filas={2}
          ayuda={`${edicion.textos.seo?.description?.length ?? 0}/320 · Google suele mostrar ~155 caracteres.`}
        />
        <ImagenParaCompartir empresa={empresa.id} edicion={edicion} />
      </Seccion>
      <BarraGuardar
        guardar="Guardar contenido"
        hayCambios={hayCambios}
        guardando={guardando}
        onDescartar={descartar}
      />
    </form>
  )
}
