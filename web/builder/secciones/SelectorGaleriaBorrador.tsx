/*
 * Lets several of the draft's photos be switched on and off for a gallery, and has the chosen ones
 * described below. `valor` is the only record of the choice, and its order is the order in which
 * photos were picked. A photo in it that is not among `fotos` has no tile, yet it counts towards
 * the limits and can be described.
 */
import { DescripcionesDeFotos } from '@/builder/fotos/DescripcionesDeFotos.tsx'
import { type FotoGaleria, MAX_FOTOS, MIN_FOTOS } from '@/builder/fotos/fotosDeGaleria.ts'
import { type FotoBorrador, REF_ARCHIVO } from '@/builder/secciones/FotoBorrador.ts'
import { MarcaElegida } from '@/builder/secciones/SelectorFotoBorrador.tsx'

interface SelectorGaleriaBorradorProps {
  readonly fotos: readonly FotoBorrador[]
  readonly valor: readonly FotoGaleria[]
  readonly onCambiar: (fotos: readonly FotoGaleria[]) => void
}

/** The photos of a gallery, out of those that were uploaded for the draft. */
export function SelectorGaleriaBorrador({ fotos, valor, onCambiar }: SelectorGaleriaBorradorProps) {
  // Switches one photo. A new one goes to the end, with its file name less the last extension as
  // first description: "mole.rojo.jpg" gives "mole.rojo". In a full gallery a click on another
  // photo does nothing, while chosen ones can still be removed.
  function alternar({ ruta, nombre }: FotoBorrador): void {
    const url = `${REF_ARCHIVO}${ruta}`
    if (valor.some((foto) => foto.url === url)) onCambiar(valor.filter((foto) => foto.url !== url))
    else if (valor.length < MAX_FOTOS) onCambiar([...valor, { url, alt: nombre.replace(/\.[^.]*$/, '') }])
  }
  return (
    <fieldset className="grid min-w-0 gap-2">
      <legend className="mb-1.5 text-sm font-medium">
        Fotos ({valor.length}/{MAX_FOTOS}, mínimo {MIN_FOTOS})
      </legend>
      <div className="grid grid-cols-4 gap-2">
        {fotos.map((foto) => {
          // Compares marked references, as `alternar` does; the photo's own `url` is just for
          // showing it and may be missing.
          const elegida = valor.some(({ url }) => url === `${REF_ARCHIVO}${foto.ruta}`)
          return (
            <button
              key={foto.ruta}
              type="button"
              aria-pressed={elegida}
              aria-label={foto.nombre}
              title={foto.nombre}
              onClick={() => alternar(foto)}
              className="relative aspect-square overflow-hidden rounded-lg border bg-muted aria-pressed:outline-2 aria-pressed:outline-enfasis"
            >
              {foto.url && <img src={foto.url} alt="" loading="lazy" className="size-full object-cover" />}
              {elegida && <MarcaElegida />}
            </button>
          )
        })}
      </div>
      {valor.length > 0 && valor.length < MIN_FOTOS && (
        <p className="text-sm text-warning">Elige al menos 3 fotos u oculta la galería.</p>
      )}
      <DescripcionesDeFotos
        fotos={valor}
        placeholder={() => 'Describe la foto (para lectores de pantalla)'}
        onCambiar={(lugar, alt) =>
          onCambiar(valor.map((foto, otro) => (otro === lugar ? { ...foto, alt } : foto)))
        }
      />
    </fieldset>
  )
}
