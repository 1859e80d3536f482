/*
 * Edits the photos of a gallery: adds them by upload or from those already stored, removes them,
 * and describes them. The gallery itself belongs to the parent. Every edit is handed up as a
 * function from the current photos to the new ones, so an upload that ends late does not undo what
 * was edited meanwhile. Photos are known by their position and not by their url, because the same
 * one may be there twice.
 */
import { ImagePlus, Images, LoaderCircle, X } from 'lucide-react'
import { useState } from 'react'
import { DescripcionesDeFotos } from '@/builder/fotos/DescripcionesDeFotos.tsx'
import { DialogoTusFotos } from '@/builder/fotos/DialogoTusFotos.tsx'
import { agregarFotos, type FotoGaleria, MAX_FOTOS, MIN_FOTOS } from '@/builder/fotos/fotosDeGaleria.ts'
import { fotoVisible } from '@/builder/fotos/fotoVisible.ts'
import { FOTOS_ACEPTADAS, useSubirFotoSitio } from '@/builder/fotos/useSubirFotoSitio.ts'
import { Foto } from '@/core/imagenes/Foto.tsx'
import { BotonArchivo } from '@/ui/BotonArchivo.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'

interface CampoGaleriaProps {
  readonly companyId: string
  /**
   * What is drawn now. Changes must not be worked out from it, but from the list that onCambiar
   * passes to its function.
   */
  readonly valor: readonly FotoGaleria[]
  /** Gets a change to the gallery as it is then: an upload may end long after it began. */
  readonly onCambiar: (cambio: (fotos: readonly FotoGaleria[]) => readonly FotoGaleria[]) => void
  /** Names the field, which then shows an upload that began before it was here. */
  readonly lugar?: string
}

/** The photos of a gallery, each with what can be seen in it. */
export function CampoGaleria({ companyId, valor, onCambiar, lugar }: CampoGaleriaProps) {
  // Whether the dialog with the stored photos is open; the marks made in it are its own and are
  // gone once it closes.
  const [eligiendo, setEligiendo] = useState(false)
  // The photo joins the gallery only once it is stored. If the gallery has filled up by then,
  // agregarFotos cuts the new one off and the nine stay as they were.
  const { subiendo, subir } = useSubirFotoSitio(
    companyId,
    (url) => onCambiar((fotos) => agregarFotos(fotos, [url])),
    lugar,
  )
  // At nine photos both ways to add disappear, the upload tile and the button for stored photos.
  // This looks at the gallery as drawn, so agregarFotos still has to keep the limit itself.
  const caben = valor.length < MAX_FOTOS
  // Inside the callbacks below, lugar is a photo's position from 0 and hides the prop of the same
  // name, which names the field for uploads. The warning about too few photos shows for one or
  // two, not for an empty gallery.
  return (
    <fieldset className="grid min-w-0 gap-2">
      <legend className="mb-1.5 text-sm font-medium">
        Fotos ({valor.length}/{MAX_FOTOS}, mínimo {MIN_FOTOS})
      </legend>
      <ul className="grid grid-cols-3 gap-2">
        {valor.map(({ url, alt }, lugar) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: one photo may be there twice
          <li key={lugar} className="relative aspect-square overflow-hidden rounded-lg border bg-muted">
            <Foto url={fotoVisible(url)} medida={256} alt={alt} />
            <BotonIcono
              icono={X}
              etiqueta={`Quitar foto ${lugar + 1}`}
              className="absolute -top-1 -right-1 hover:bg-transparent [&_svg]:size-7 [&_svg]:rounded-full [&_svg]:bg-black/70 [&_svg]:p-1.5 [&_svg]:text-white"
              onClick={() => onCambiar((fotos) => fotos.toSpliced(lugar, 1))}
            />
          </li>
        ))}
        {caben && (
          <li>
            <BotonArchivo
              nombre="Foto de la galería"
              accept={FOTOS_ACEPTADAS}
              variant="outline"
              disabled={subiendo}
              onElegir={([archivo]) => subir(archivo)}
              className="aspect-square h-auto w-full flex-col border-2 border-dashed px-1 text-xs"
            >
              {subiendo ? <LoaderCircle aria-hidden className="animate-spin" /> : <ImagePlus aria-hidden />}
              {subiendo ? 'Optimizando…' : 'Subir'}
            </BotonArchivo>
          </li>
        )}
      </ul>
      {caben && (
        <Button variant="outline" onClick={() => setEligiendo(true)}>
          <Images aria-hidden />
          Agregar de mis fotos
        </Button>
      )}
      {valor.length > 0 && valor.length < MIN_FOTOS && (
        <p className="text-sm text-warning">Agrega al menos 3 fotos o elimina la galería.</p>
      )}
      <DescripcionesDeFotos
        fotos={valor}
        placeholder={(n) => `Foto ${n}: qué se ve (para Google y lectores de pantalla)`}
        onCambiar={(lugar, alt) =>
          onCambiar((fotos) => fotos.map((foto, otro) => (otro === lugar ? { ...foto, alt } : foto)))
        }
      />
      <DialogoTusFotos
        companyId={companyId}
        abierto={eligiendo}
        multiple
        elegidas={valor.map(({ url }) => url)}
        onCerrar={() => setEligiendo(false)}
        onElegir={(urls) => {
          // More may be marked than still fit: with seven photos there and three chosen, the first
          // two are added and the third is dropped without a message.
          onCambiar((fotos) => agregarFotos(fotos, urls))
          setEligiendo(false)
        }}
      />
    </fieldset>
  )
}
