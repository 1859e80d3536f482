import { ImageOff, ImagePlus, LoaderCircle, Trash2 } from 'lucide-react'
import { type ReactNode, useId } from 'react'
import { Foto } from '@/core/imagenes/Foto.tsx'
import { useVistaDeImagen } from '@/core/imagenes/useVistaDeImagen.ts'
import { BotonArchivo } from '@/ui/BotonArchivo.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface CampoImagenProps {
  readonly etiqueta: string
  /** The stored picture, or a file that was chosen and is not stored yet. */
  readonly valor: string | File | null
  readonly onElegir: (archivo: File) => void
  readonly onQuitar: () => void
  readonly ayuda?: ReactNode
  /** What the buttons say without and with a picture. */
  readonly subir?: string
  readonly cambiar?: string
  /** What the button says that removes the picture. */
  readonly quitar?: string
  /** What stands where there is no picture yet. */
  readonly vacio?: string
  /** What is being done with a chosen picture: "Subiendo…". Meanwhile no other can be chosen. */
  readonly ocupado?: string | false
  readonly accept?: string
  /** Wide (16:9); otherwise square, and small beside its buttons where there is room. */
  readonly ancha?: boolean
  /** A logo is seen whole, and one for dark places on a dark ground. */
  readonly logo?: 'claro' | 'oscuro'
  readonly className?: string
  /** Buttons for other ways to get a picture. */
  readonly children?: ReactNode
}

/** A picture of a record: shown, chosen, exchanged, removed. */
export function CampoImagen({
  etiqueta,
  valor,
  onElegir,
  onQuitar,
  ayuda,
  subir = 'Subir',
  cambiar = 'Cambiar',
  quitar = `Quitar ${etiqueta.toLowerCase()}`,
  vacio,
  ocupado,
  accept = 'image/*',
  ancha,
  logo,
  className,
  children,
}: CampoImagenProps) {
  const id = useId()
  const vista = useVistaDeImagen(valor)
  return (
    <fieldset className={unirClases('@container min-w-0', className)}>
      <legend className="mb-1.5 text-sm font-medium">{etiqueta}</legend>
      <div
        className={unirClases(
          'grid gap-3',
          !ancha && '@xs:grid-cols-[6rem_minmax(0,1fr)]',
          // A logo is known by its outline: a card on a phone has room for it beside its buttons.
          logo && '@3xs:grid-cols-[6rem_minmax(0,1fr)]',
        )}
      >
        <label
          htmlFor={id}
          className={unirClases(
            'relative grid cursor-pointer place-items-center overflow-hidden rounded-xl border text-muted-foreground',
            ancha ? 'aspect-video' : 'aspect-square',
            logo === 'oscuro' ? 'bg-slate text-slate-foreground' : 'bg-card',
            !vista && 'border-2 border-dashed border-input/60 hover:bg-accent hover:text-foreground',
          )}
        >
          {vista ? (
            <Foto
              url={vista}
              medida={640}
              alt={etiqueta}
              className={unirClases('absolute size-full', logo ? 'object-contain p-2' : 'object-cover')}
              repuesto={<ImageOff aria-label="No se pudo mostrar" className="size-7" strokeWidth={1.5} />}
            />
          ) : (
            <span className="grid justify-items-center gap-1.5 text-sm">
              <ImagePlus aria-hidden className="size-7" strokeWidth={1.5} />
              {vacio}
            </span>
          )}
          {ocupado && (
            <span
              role="status"
              className="absolute inset-0 grid place-content-center justify-items-center gap-2 bg-card/85 text-sm font-medium text-foreground"
            >
              <LoaderCircle aria-hidden className="size-6 animate-spin" />
              {ocupado}
            </span>
          )}
        </label>
        <div className="grid content-start gap-2">
          <div className="flex flex-wrap gap-2">
            <BotonArchivo
              nombre={etiqueta}
              idArchivo={id}
              accept={accept}
              onElegir={([archivo]) => onElegir(archivo)}
              disabled={Boolean(ocupado)}
              variant="outline"
              className="grow"
            >
              {vista ? cambiar : subir}
            </BotonArchivo>
            {children}
            {vista && (
              <BotonIcono
                icono={Trash2}
                variant="outline"
                etiqueta={quitar}
                disabled={Boolean(ocupado)}
                onClick={onQuitar}
              />
            )}
          </div>
          {ayuda && <p className="text-sm text-pretty text-muted-foreground">{ayuda}</p>}
        </div>
      </div>
    </fieldset>
  )
}
