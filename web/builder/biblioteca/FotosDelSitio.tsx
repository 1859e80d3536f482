/*
 * Lists the site's photos with their sizes and takes new ones. It keeps no list of its own:
 * photos, sizes and usage come from the parent, which is told of each upload and each press on
 * delete. While the list is missing a loading sign stands in its place, and an empty list gets a
 * sentence.
 */
import { Image, Trash2, Upload } from 'lucide-react'
import { EnTuSitio } from '@/builder/biblioteca/EnTuSitio.tsx'
import { formatoMB, idDeFoto, pesoDeTodas } from '@/builder/biblioteca/medidasMedios.ts'
import { type FotoSitio, subirFotoSitio } from '@/builder/fotos/fotosSitio.ts'
import { FOTOS_ACEPTADAS } from '@/builder/fotos/useSubirFotoSitio.ts'
import { Foto } from '@/core/imagenes/Foto.tsx'
import { urlFotoAncho } from '@/core/imagenes/fotoSitio.ts'
import { useSubirImagen } from '@/core/imagenes/useSubirImagen.ts'
import { BotonArchivo } from '@/ui/BotonArchivo.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

interface FotosDelSitioProps {
  readonly empresa: string
  /** Nothing while they are read. */
  readonly fotos: readonly FotoSitio[] | undefined
  /**
   * By the id that idDeFoto draws from a photo's address, not by the address itself. The total in
   * the heading is the sum of this record, not of the photos listed.
   */
  readonly pesos: Readonly<Record<string, number>>
  readonly estaEnSitio: (foto: FotoSitio) => boolean
  /**
   * Only reports the wish. The question and the deletion are the parent's, and the photo stays
   * until a new list comes.
   */
  readonly onBorrar: (foto: FotoSitio) => void
  /**
   * Called after an upload. The new photo appears only if the parent then reads the list again.
   */
  readonly onSubida: () => void
}

export function FotosDelSitio({
  empresa,
  fotos,
  pesos,
  estaEnSitio,
  onBorrar,
  onSubida,
}: FotosDelSitioProps) {
  // The hook runs the upload and says when it is under way; the button shows itself busy meanwhile
  // and drops its icon.
  const { subiendo, elegir } = useSubirImagen({
    // The company is bound here, because the hook hands over nothing but the file.
    subir: (archivo) => subirFotoSitio(empresa, archivo),
    alSubir: onSubida,
    exito: 'Foto optimizada y lista',
  })
  // Zero while the photos are read as well as when there are none. The heading leaves out the
  // count in both cases, but the sentence for an empty list must also check `fotos`, or it would
  // flash up during loading.
  const cuantas = fotos?.length ?? 0
  return (
    <Seccion
      titulo={
        <>
          <Image aria-hidden className="size-5 text-muted-foreground" strokeWidth={1.75} />
          Fotos
        </>
      }
      descripcion={`Optimizadas en 3 tamaños. ${cuantas > 0 ? `${cuantas === 1 ? '1 foto' : `${cuantas} fotos`} · ${formatoMB(pesoDeTodas(pesos))}` : ''}`}
      accion={
        <BotonArchivo
          nombre="Foto del sitio"
          accept={FOTOS_ACEPTADAS}
          ocupado={subiendo}
          onElegir={([archivo]) => void elegir(archivo)}
        >
          {!subiendo && <Upload aria-hidden />}
          Subir foto
        </BotonArchivo>
      }
    >
      {!fotos && <Cargando />}
      {fotos && cuantas === 0 && (
        <p className="py-6 text-center text-sm text-muted-foreground">Todavía no subes fotos.</p>
      )}
      {fotos && cuantas > 0 && (
        <ul className="grid grid-cols-2 gap-3 @xl:grid-cols-3 @3xl:grid-cols-4 @5xl:grid-cols-5">
          {fotos.map((foto) => (
            <li key={foto.url} className="min-w-0 overflow-hidden rounded-xl border">
              <div className="relative aspect-square bg-muted">
                <Foto url={urlFotoAncho(foto.url, 640)} medida={640} />
                {estaEnSitio(foto) && <EnTuSitio />}
              </div>
              <div className="flex items-center justify-between pl-3 text-sm tabular-nums">
                {formatoMB(pesos[idDeFoto(foto.url)])}
                <BotonIcono icono={Trash2} etiqueta="Borrar foto" onClick={() => onBorrar(foto)} />
              </div>
            </li>
          ))}
        </ul>
      )}
    </Seccion>
  )
}
