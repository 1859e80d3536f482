/*
 * Offers the draft's photos as a group of options, with "no photo" in front and the published
 * photo after it if that is the present value. One string carries the choice: private photos are
 * marked with `REF_ARCHIVO` before their path, and anything else that is not empty is taken as
 * published. The marks are put on and taken off here, so the caller just stores the string.
 */
import { Check, ImageOff } from 'lucide-react'
import { GrupoOpciones } from '@/builder/controles/GrupoOpciones.tsx'
import {
  esRefArchivo,
  type FotoBorrador,
  REF_ARCHIVO,
  rutaRefArchivo,
} from '@/builder/secciones/FotoBorrador.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'

interface SelectorFotoBorradorProps {
  readonly fotos: readonly FotoBorrador[]
  readonly valor: string | undefined
  readonly onElegir: (valor: string | undefined) => void
}

/** One photo out of those that were uploaded for the draft, or the one that is on the site. */
export function SelectorFotoBorrador({ fotos, valor, onElegir }: SelectorFotoBorradorProps) {
  // At most one of these two is set: "archivo:a.jpg" gives `elegida` "a.jpg", "/b.webp" gives
  // `publicada`, and an empty or missing value gives neither.
  const publicada = valor && !esRefArchivo(valor) ? valor : undefined
  const elegida = esRefArchivo(valor) ? rutaRefArchivo(valor) : undefined
  // The options need a string, so "no photo" is the empty one here and turns into undefined before
  // `onElegir`. Choosing the published photo reports nothing, as it is the value already.
  const opciones = [
    {
      valor: '',
      nombre: 'Sin foto',
      contenido: <ImageOff aria-hidden className="m-auto size-5 text-muted-foreground" />,
    },
    ...(publicada
      ? [
          {
            valor: publicada,
            contenido: (
              <img src={urlArchivo(publicada)} alt="Foto publicada" className="size-full object-cover" />
            ),
          },
        ]
      : []),
    ...fotos.map(({ ruta, nombre, url }) => ({
      valor: `${REF_ARCHIVO}${ruta}`,
      nombre,
      contenido: (
        <>
          {url && <img src={url} alt="" loading="lazy" className="size-full object-cover" />}
          {ruta === elegida && <MarcaElegida />}
        </>
      ),
    })),
  ]
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1.5 text-sm font-medium">Foto</legend>
      <GrupoOpciones
        etiqueta="Foto"
        valor={valor ?? ''}
        onCambio={(elegido) => elegido !== publicada && onElegir(elegido || undefined)}
        opciones={opciones}
        className="grid grid-cols-4 gap-2"
        claseOpcion="relative grid aspect-square overflow-hidden rounded-lg border bg-muted data-[state=checked]:outline-2 data-[state=checked]:outline-enfasis"
      />
      {fotos.length === 0 && (
        <p className="mt-2 text-sm text-muted-foreground">
          Sube fotos en el primer paso para elegirlas aquí.
        </p>
      )}
    </fieldset>
  )
}

/**
 * Placed absolutely in the top right corner, so whatever holds it has to be positioned, as the
 * options above are with `relative`.
 */
export function MarcaElegida() {
  return (
    <span className="absolute top-1 right-1 grid size-5 place-items-center rounded-full bg-primary text-primary-foreground">
      <Check aria-hidden className="size-3.5" />
    </span>
  )
}
