/*
 * Draws a sample online shop inside a phone-like frame, with plates painted by CSS gradients
 * instead of photos. Each dish carries three colours, which `plato` turns into the background of
 * its tile. Prices and the cart total are fixed sample values, and only the web address is read
 * from the configured root domain.
 */
import { Globe, Plus } from 'lucide-react'
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'
import { MarcoMaqueta } from '@/platform/marketing/inicio/MarcoMaqueta.tsx'

/** The tile's colour, and the dish's in its middle and at its rim. */
const PLATILLOS = [
  { nombre: 'Bowl de pollo', precio: 155, colores: ['#1f6f54', '#f3c14b', '#7fb55a'] },
  { nombre: 'Tacos al pastor', precio: 98, colores: ['#c8102e', '#ffd56b', '#e4602c'] },
  { nombre: 'Ensalada César', precio: 129, colores: ['#f2b134', '#e4efc2', '#5f9a45'] },
  { nombre: 'Pastel de chocolate', precio: 79, colores: ['#273955', '#8a5434', '#3d2118'] },
]

/** A plate seen from above. */
const plato = ([mesa, centro, orilla]: readonly string[]) =>
  `radial-gradient(circle at 50% 52%, ${centro}, ${orilla} 2.1rem, #fff 2.15rem 2.75rem, ${mesa} 2.8rem)`

/**
 * A plate is one radial gradient: the dish's colour runs from middle to rim up to 2.1rem, a white
 * ring follows up to 2.75rem, and the tile's colour fills the rest from 2.8rem. The plate is thus
 * 5.6rem wide and fits the 6rem tile.
 */
export function MaquetaTienda() {
  // The cart's total matches the listed prices: three items as two bowls and one order of tacos
  // give 155 + 155 + 98 = 408. A price change there needs a new total here.
  return (
    <MarcoMaqueta
      etiqueta="Ejemplo de tienda en línea de un restaurante en Tavrix"
      className="bg-brasa px-8 pt-14 pb-0"
    >
      <div className="mx-auto max-w-80 overflow-hidden rounded-t-4xl border-8 border-noche border-b-0 bg-noche">
        <div className="px-4 pt-2 pb-4 text-white">
          <span className="flex items-center gap-1.5 text-[0.6875rem] text-white/75">
            <Globe className="size-3" />
            turestaurante.{dominioRaiz()}
          </span>
          <strong className="mt-2.5 block font-display text-2xl leading-none">Tu Restaurante</strong>
          <span className="mt-1.5 block text-white/75 text-xs">Abierto · Entrega en 35–45 min</span>
        </div>
        <div className="bg-white pb-5">
          <div className="grid grid-cols-2 gap-x-3 gap-y-4 p-4">
            {PLATILLOS.map(({ nombre, precio, colores }) => (
              <div key={nombre}>
                <div className="relative h-24 rounded-2xl" style={{ background: plato(colores) }}>
                  <span className="absolute right-2 bottom-2 grid size-7 place-content-center rounded-full bg-white">
                    <Plus className="size-4" strokeWidth={2.5} />
                  </span>
                </div>
                <span className="mt-2 block truncate font-medium text-xs">{nombre}</span>
                <strong className="text-sm tabular-nums">${precio}</strong>
              </div>
            ))}
          </div>
          <div className="mx-4 flex justify-between rounded-xl bg-noche px-4 py-3 font-semibold text-sm text-white tabular-nums">
            <span>Ver carrito · 3</span>
            <span>$408</span>
          </div>
        </div>
      </div>
    </MarcoMaqueta>
  )
}
