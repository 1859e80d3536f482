/*
 * Shows a dish's picture at the head of its page, with a button that leads back and, on featured
 * dishes, a badge. The first letter of the name is handed to Foto as what to put in the picture's
 * place.
 */
import { ArrowLeft, Star } from 'lucide-react'
import { useLocation, useNavigate } from 'react-router'
import { Foto } from '@/core/imagenes/Foto.tsx'
import type { ProductoPublico } from '@/site/menu/MenuPublico.ts'

/** The dish, as large as the screen allows. */
export function FotoDeFrente({ producto }: { readonly producto: ProductoPublico }) {
  // The name serves twice, as the picture's alternative text and for the letter; charAt(0) of an
  // empty name gives an empty string and does not fail.
  const { name, image_url, is_featured } = producto
  // React Router gives the key 'default' to a location that it did not navigate to itself, such as
  // a page opened straight from an address. In that case the button opens /menu; with any other
  // key it steps back one entry in the history.
  const { key } = useLocation()
  const ir = useNavigate()
  return (
    <div className="relative aspect-4/3 w-full overflow-hidden bg-foreground/5 sm:aspect-21/9 md:rounded-(--sitio-radio) md:sticky md:top-[calc(var(--alto)+2rem)] md:aspect-square">
      <Foto
        url={image_url}
        medida={1024}
        alt={name}
        urgente
        className="size-full object-cover"
        repuesto={
          <span
            aria-hidden
            className="sitio-placeholder sitio-h grid size-full place-items-center text-8xl text-white"
          >
            {name.charAt(0)}
          </span>
        }
      />
      <div className="absolute inset-x-0 bottom-0 h-16 bg-linear-to-t from-background to-transparent md:hidden" />
      <button
        type="button"
        aria-label="Volver"
        data-tour="volver"
        // Whoever came by a link from elsewhere has no page of the site to go back to.
        onClick={() => (key === 'default' ? ir('/menu') : ir(-1))}
        className="absolute top-3 left-3 grid size-11 place-items-center rounded-full bg-background text-foreground shadow-md"
      >
        <ArrowLeft aria-hidden />
      </button>
      {is_featured && (
        <span className="absolute top-4 right-4 inline-flex items-center gap-1.5 rounded-full sitio-lleno px-3 py-1.5 text-sm font-semibold">
          <Star aria-hidden className="size-3.5 fill-current" />
          Favorito
        </span>
      )}
    </div>
  )
}
