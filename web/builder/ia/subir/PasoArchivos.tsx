/*
 * Shows the upload step, with one zone for each kind of file, a line of status and the button to
 * go on. The state of the uploads lives in `useSubidas`; this component splits its lists by kind
 * and passes the actions of each zone back to it. The step is left only after the list has been
 * stored, so the button saves first and calls `onSiguiente` when that has worked.
 */
import { MAX_IMAGENES_IA, MIME_PDF } from '@/builder/archivos/validarArchivo.ts'
import { TituloPaso } from '@/builder/ia/pasos/TituloPaso.tsx'
import { type DatosDeSubida, useSubidas } from '@/builder/ia/subir/useSubidas.ts'
import { ZonaArchivos } from '@/builder/ia/subir/ZonaArchivos.tsx'
import { ZONAS_SUBIDA } from '@/builder/ia/subir/zonasSubida.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { usePreguntarAlRecargar } from '@/ui/usePreguntarAlRecargar.ts'
import { useTarea } from '@/ui/useTarea.ts'

/**
 * Apart from the two members below, the props go on to `useSubidas` as they come.
 */
interface PasoArchivosProps extends DatosDeSubida {
  readonly urls: Readonly<Record<string, string>>
  readonly onSiguiente: () => void
}

/** The first step: logo, photos and menu. */
export function PasoArchivos({ urls, onSiguiente, ...datos }: PasoArchivosProps) {
  const { archivos } = datos.borrador
  const { pendientes, falta, agregar, quitar, descartar, guardar } = useSubidas(datos)
  // A failed upload does not count as running, so its tile can stay on screen without keeping the
  // button busy.
  const subiendo = pendientes.some(({ estado }) => estado !== 'error')
  usePreguntarAlRecargar(subiendo || falta)

  /** The generator reads the stored list: a file that is missing there would not be looked at. */
  const [siguiendo, seguir] = useTarea(async () => {
    // On failure the owner stays on this step with his files, and another click tries to save
    // again.
    if (await guardar()) onSiguiente()
    else avisar.error('No se pudo guardar la lista de archivos. Revisa tu conexión.')
  })

  return (
    <div className="grid gap-5">
      <TituloPaso titulo="Sube lo que ya tienes">
        Con tu logo, unas fotos y tu menú, la IA propone el estilo, los textos y las secciones de tu sitio.
        Las fotos grandes se reducen aquí mismo antes de subirlas.
      </TituloPaso>
      {ZONAS_SUBIDA.map((zona) => (
        <ZonaArchivos
          key={zona.tipo}
          zona={zona}
          archivos={archivos.filter(({ tipo }) => tipo === zona.tipo)}
          pendientes={pendientes.filter(({ tipo }) => tipo === zona.tipo)}
          urls={urls}
          onAgregar={(elegidos) => void agregar(zona, elegidos)}
          onQuitar={(archivo) => void quitar(archivo)}
          onDescartar={descartar}
        />
      ))}
      <div className="flex flex-wrap items-center justify-between gap-3">
        <p role="status" className="min-w-0 flex-1 basis-60 text-sm text-pretty text-muted-foreground">
          {comoVan(archivos, subiendo)}
        </p>
        <Button
          size="lg"
          ocupado={subiendo || siguiendo}
          disabled={archivos.length === 0}
          onClick={seguir}
          className="max-sm:w-full"
        >
          Continuar
        </Button>
      </div>
    </div>
  )
}

/**
 * Builds the line of status. A logo and one photo, with nothing on its way, give “2 archivos
 * listos. Sin menú no podremos proponer tus platillos.”
 */
function comoVan(archivos: DatosDeSubida['borrador']['archivos'], subiendo: boolean): string {
  const { length: listos } = archivos
  // Whatever is not a PDF counts as an image, so the logo and photos of the menu use up the same
  // allowance.
  const imagenes = archivos.filter(({ mime }) => mime !== MIME_PDF).length
  const estado = subiendo
    ? 'Subiendo tus archivos…'
    : listos === 0
      ? 'Aún no subes nada.'
      : listos === 1
        ? '1 archivo listo.'
        : `${listos} archivos listos.`
  // Waits until nothing is uploading, since the menu may be among those files, and says nothing
  // while the list is empty.
  const sinMenu = !subiendo && listos > 0 && !archivos.some(({ tipo }) => tipo === 'menu')
  // Hints that do not apply are false and are filtered out before joining, so they leave no stray
  // spaces.
  return [
    estado,
    sinMenu && 'Sin menú no podremos proponer tus platillos.',
    imagenes > MAX_IMAGENES_IA &&
      `La IA lee hasta ${MAX_IMAGENES_IA} imágenes (contando logo y fotos del menú); las demás se omiten.`,
  ]
    .filter(Boolean)
    .join(' ')
}
