/*
 * Draws the section of Google reviews: a heading, the average with its stars, the total, a card
 * for each review and a link to all of them. The data comes from useResenas, and without it the
 * section takes no room. The average, the cards and the link are each left out on their own when
 * there is nothing for them.
 */
import { Star } from 'lucide-react'
import { localeEmpresa } from '@/core/empresa/empresaActual.ts'
import { enlaceSeguro } from '@/core/enlaces/enlaceSeguro.ts'
import type { Resena } from '@/site/resenas/leerResenas.ts'
import { useResenas } from '@/site/resenas/useResenas.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'

/** What guests say on Google; nothing where nobody has said anything yet. */
export function ResenasGoogle({ titulo }: { readonly titulo?: string | undefined }) {
  const resenas = useResenas()
  if (!resenas) return null
  const { rating, total, reviews, url } = resenas
  // The url comes as unknown, since leerResenas hands it on unchecked; the link is drawn only if
  // enlaceSeguro gives something back.
  const todas = enlaceSeguro(url)
  // The number has exactly one decimal while the stars are whole: 4.5 shows as five stars, 4.4 as
  // four. A null rating hides the number and leaves five empty stars.
  return (
    <Contenedor className="pb-16 text-center sm:pb-20">
      <EncabezadoSeccion kicker="Reseñas" titulo={titulo ?? 'Lo que dicen nuestros clientes'} centrado />
      <p className="sitio-texto mt-6 flex flex-wrap items-center justify-center gap-x-3 gap-y-1">
        {rating !== null && (
          <span className="sitio-h text-3xl text-(--tinta)">
            {rating.toLocaleString(localeEmpresa(), { minimumFractionDigits: 1, maximumFractionDigits: 1 })}
          </span>
        )}
        <Estrellas cuantas={Math.round(rating ?? 0)} className="size-5" />
        <span>· {total.toLocaleString(localeEmpresa())} reseñas en Google</span>
      </p>
      {reviews.length > 0 && (
        <ul className="mt-10 grid gap-5 text-left sm:grid-cols-2 lg:grid-cols-3">
          {reviews.map((resena) => (
            <li key={`${resena.author}${resena.text}`} className="sitio-tarjeta p-6">
              <TarjetaResena {...resena} />
            </li>
          ))}
        </ul>
      )}
      {todas && (
        <p className="mt-8">
          <a href={todas} target="_blank" rel="noopener noreferrer" className="sitio-enlace">
            Ver todas las reseñas en Google
          </a>
        </p>
      )}
    </Contenedor>
  )
}

/**
 * Without a photo the author's first letter takes its place; leerResenas fills in "Cliente" for a
 * missing author, which gives a C. The no-referrer policy keeps this page's address from the host
 * of the picture. Long texts are cut to five lines by the style alone, so the full text is still
 * in the page.
 */
function TarjetaResena({ author, photo, rating, text, time }: Resena) {
  return (
    <>
      <div className="flex items-center gap-3">
        {photo ? (
          <img
            src={photo}
            alt={author}
            loading="lazy"
            referrerPolicy="no-referrer"
            className="size-11 shrink-0 rounded-full object-cover"
          />
        ) : (
          <span
            aria-hidden
            className="sitio-placeholder grid size-11 shrink-0 place-items-center rounded-full text-lg font-semibold text-white"
          >
            {author.charAt(0)}
          </span>
        )}
        <div className="min-w-0">
          <p className="truncate font-semibold">{author}</p>
          <Estrellas cuantas={rating} className="size-4" />
        </div>
      </div>
      <p className="sitio-texto mt-4 line-clamp-5 text-pretty">{text}</p>
      {time && <p className="sitio-texto mt-3 text-sm">{time}</p>}
    </>
  )
}

/**
 * The role and the label make the five icons one picture for screen readers, read as "4 de 5
 * estrellas". With 4, stars 1 to 4 are filled and the fifth is an outline; 0, which leerResenas
 * gives for a rating that is no number, fills none.
 */
function Estrellas({ cuantas, className }: { readonly cuantas: number; readonly className: string }) {
  return (
    <span role="img" aria-label={`${cuantas} de 5 estrellas`} className="inline-flex gap-0.5 text-amber-500">
      {[1, 2, 3, 4, 5].map((numero) => (
        <Star key={numero} className={className} fill={numero <= cuantas ? 'currentColor' : 'none'} />
      ))}
    </span>
  )
}
