/*
 * Shows four occasions for a visit as cards, next to a short text under the restaurant's name that
 * leads to the page about it. Three cards are fixed and the fourth is made at each render, because
 * its words depend on whether anything can be ordered online.
 */
import { Heart, Sparkles, UsersRound, Utensils } from 'lucide-react'
import { Link } from 'react-router'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'

/**
 * The titles double as React keys, so each has to differ from the others and from that of
 * deSiempre.
 */
const OCASIONES = [
  {
    Glifo: Utensils,
    titulo: 'La comida en familia',
    texto: 'Porciones generosas para compartir, del más chico al más grande.',
  },
  {
    Glifo: UsersRound,
    titulo: 'La reunión con amigos',
    texto: 'Pidan al centro, prueben de todo y que nadie se quede con antojo.',
  },
  {
    Glifo: Sparkles,
    titulo: 'Tu primera vez',
    texto: '¿No sabes qué pedir? Pregúntanos sin pena y te recomendamos.',
  },
]

export function Ocasiones({ empresa }: { readonly empresa: string }) {
  // Made here and not beside OCASIONES, since modosDePedir depends on what the restaurant offers,
  // and a constant of the module would keep the answer from the moment of import. An empty answer
  // picks the text that promises no repeated order.
  const deSiempre = {
    Glifo: Heart,
    titulo: 'Tu antojo de siempre',
    texto: modosDePedir()
      ? 'Con tu cuenta repites tu pedido en un toque.'
      : 'Pide lo que ya sabes que te gusta: aquí te reconocemos.',
  }
  return (
    <section className="sitio-seccion">
      <Contenedor className="grid gap-10 lg:grid-cols-[1fr_1.4fr] lg:items-center lg:gap-16">
        <div>
          <p className="sitio-kicker sitio-kicker-linea mb-3">{empresa}</p>
          <h2 className="sitio-h sitio-h-seccion">Aquí todos caben</h2>
          <p className="sitio-texto mt-4 mb-3 text-lg text-pretty">
            Te recibimos como en casa, te ayudamos a elegir y nos encanta verte volver.
          </p>
          <Link to="/nosotros" className="sitio-enlace">
            Conoce más sobre nosotros
          </Link>
        </div>
        <ul className="grid gap-5 sm:grid-cols-2">
          {[...OCASIONES, deSiempre].map(({ Glifo, titulo, texto }) => (
            <li key={titulo} className="sitio-tarjeta p-6">
              <span className="sitio-icono">
                <Glifo className="size-6" strokeWidth={1.75} aria-hidden />
              </span>
              <h3 className="sitio-h sitio-h-tarjeta mt-4">{titulo}</h3>
              <p className="sitio-texto mt-2 text-pretty">{texto}</p>
            </li>
          ))}
        </ul>
      </Contenedor>
    </section>
  )
}
