/*
 * Draws one zone of the upload step: tiles for stored files, tiles for uploads under way or
 * failed, and a button for more while there is room. Files come in through the button or by
 * dropping them on the zone, and both ways end in `onAgregar`. The zone keeps nothing but whether
 * something is being dragged over it; the lists come from the parent, which also does the adding
 * and removing.
 */
import { CircleAlert, LoaderCircle, Plus, X } from 'lucide-react'
import { type DragEvent, useId, useState } from 'react'
import { LIMITE_ARCHIVOS, MIME_PDF } from '@/builder/archivos/validarArchivo.ts'
import { MiniaturaArchivo } from '@/builder/ia/subir/MiniaturaArchivo.tsx'
import type { SubidaPendiente, ZonaSubida } from '@/builder/ia/subir/zonasSubida.ts'
import { BotonArchivo } from '@/ui/BotonArchivo.tsx'
import { Button } from '@/ui/Button.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import type { ArchivoBorrador } from '../../../../supabase/functions/_comun/BorradorIA.ts'

/**
 * Stored files are removed by the whole record, pending ones by their id, as an upload under way
 * may have no path yet.
 */
interface ZonaArchivosProps {
  readonly zona: ZonaSubida
  readonly archivos: readonly ArchivoBorrador[]
  readonly pendientes: readonly SubidaPendiente[]
  /**
   * Addresses by path. A file without one is shown by its name instead of a picture.
   */
  readonly urls: Readonly<Record<string, string>>
  readonly onAgregar: (archivos: readonly File[]) => void
  readonly onQuitar: (archivo: ArchivoBorrador) => void
  readonly onDescartar: (id: string) => void
}

/**
 * The endings are listed beside the types because some systems report no type for HEIC files. This
 * narrows the file picker only; dropped files do not pass through it.
 */
const TIPOS_ACEPTADOS = 'image/png,image/jpeg,image/webp,image/heic,image/heif,.heic,.heif'
/**
 * `relative` matters here: the remove button and the cover of an upload are placed against the
 * tile.
 */
const AZULEJO = 'relative aspect-square overflow-hidden rounded-xl border bg-muted'

/** One kind of files: those that are there, those on their way, and the place for more. */
export function ZonaArchivos({
  zona,
  archivos,
  pendientes,
  urls,
  onAgregar,
  onQuitar,
  onDescartar,
}: ZonaArchivosProps) {
  const { tipo, titulo, ayuda, permitePdf } = zona
  // The zone appears several times on a page, so the id that ties the section to its heading has
  // to be unique to each.
  const idTitulo = useId()
  const [encima, setEncima] = useState(false)
  const limite = LIMITE_ARCHIVOS[tipo]
  // Uploads on their way already hold a place, while failed ones give theirs back. With a limit of
  // 20, 18 stored files and 2 uploads fill the zone, and a third that failed changes nothing.
  const enCamino = pendientes.filter(({ estado }) => estado !== 'error').length
  // Another logo takes the place of the first.
  const llena = tipo !== 'logo' && archivos.length + enCamino >= limite

  function soltar(evento: DragEvent): void {
    // Comes before the test for room: without it the browser would open the dropped file and leave
    // the page, even when the zone is full.
    evento.preventDefault()
    // A drop is not followed by a dragleave, so the highlight has to be taken off here.
    setEncima(false)
    if (!llena) onAgregar([...evento.dataTransfer.files])
  }

  return (
    <section
      aria-labelledby={idTitulo}
      onDragOver={(evento) => {
        // An element accepts drops only if its dragover is cancelled; otherwise `onDrop` would not
        // run.
        evento.preventDefault()
        setEncima(true)
      }}
      onDragLeave={({ currentTarget, relatedTarget }) => {
        // Dragleave also fires when the pointer moves from the zone onto a tile inside it.
        // `relatedTarget` is what it enters, so the highlight goes only when that lies outside,
        // and does not flicker; it is null when the pointer leaves the window.
        if (!currentTarget.contains(relatedTarget as Node | null)) setEncima(false)
      }}
      onDrop={soltar}
      className={unirClases(
        'grid gap-3 rounded-2xl border border-dashed border-input p-4 transition-colors',
        encima && !llena && 'border-enfasis bg-accent',
      )}
    >
      <div className="flex items-baseline justify-between gap-3">
        <h3 id={idTitulo} className="font-medium">
          {titulo}
        </h3>
        <span className="text-sm text-muted-foreground tabular-nums">
          {archivos.length}/{limite}
        </span>
      </div>
      <ul
        aria-label={`Archivos de ${titulo}`}
        className="grid grid-cols-[repeat(auto-fill,minmax(6rem,1fr))] gap-2"
      >
        {archivos.map((archivo) => (
          <li key={archivo.ruta} className={AZULEJO}>
            <MiniaturaArchivo url={urls[archivo.ruta]} mime={archivo.mime} nombre={archivo.nombre} />
            <button
              type="button"
              aria-label={`Quitar ${archivo.nombre}`}
              onClick={() => onQuitar(archivo)}
              className="absolute top-0 right-0 grid size-11 place-items-center rounded-bl-xl focus-visible:-outline-offset-4"
            >
              <span className="grid size-7 place-items-center rounded-full bg-black/65 text-white">
                <X aria-hidden className="size-4" />
              </span>
            </button>
          </li>
        ))}
        {pendientes.map((pendiente) => (
          <li key={pendiente.id} className={AZULEJO}>
            <MiniaturaArchivo url={pendiente.local} mime="" nombre={pendiente.nombre} />
            <Avance pendiente={pendiente} onDescartar={onDescartar} />
          </li>
        ))}
        {!llena && (
          <li className="aspect-square">
            <BotonArchivo
              idArchivo={`sitio-ia-${tipo}`}
              nombre={`Agregar a ${titulo}`}
              multiple={tipo !== 'logo'}
              accept={permitePdf ? `${TIPOS_ACEPTADOS},${MIME_PDF}` : TIPOS_ACEPTADOS}
              onElegir={onAgregar}
              variant="outline"
              className="size-full flex-col gap-1 rounded-xl"
            >
              <Plus aria-hidden />
              {tipo === 'logo' && archivos.length > 0 ? 'Cambiar' : 'Agregar'}
            </BotonArchivo>
          </li>
        )}
      </ul>
      <p className="text-sm text-pretty text-muted-foreground">
        {ayuda} Arrastra aquí o toca “Agregar”. Máx. 20 MB por archivo.
      </p>
    </section>
  )
}

/**
 * The tile needs only the one upload and the way to dismiss it by id.
 */
interface AvanceProps {
  readonly pendiente: SubidaPendiente
  readonly onDescartar: (id: string) => void
}

/**
 * Covers the tile of an upload with its state. Only a failed one can be dismissed; one under way
 * offers no button to cancel it.
 */
function Avance({ pendiente: { id, estado, error }, onDescartar }: AvanceProps) {
  // States other than an error show the spinner, with one text while the photo is being reduced
  // and another for the rest.
  const enError = estado === 'error'
  return (
    <div className="absolute inset-0 grid place-content-center justify-items-center gap-1.5 overflow-y-auto bg-card/90 p-1.5 text-center text-xs">
      {enError ? (
        <>
          <CircleAlert aria-hidden className="size-5 text-destructive" />
          <span className="line-clamp-3 text-destructive" title={error}>
            {error}
          </span>
          <Button size="sm" variant="outline" className="h-8 px-2 text-xs" onClick={() => onDescartar(id)}>
            Quitar
          </Button>
        </>
      ) : (
        <>
          <LoaderCircle aria-hidden className="size-5 animate-spin" />
          {estado === 'reduciendo' ? 'Preparando…' : 'Subiendo…'}
        </>
      )}
    </div>
  )
}
