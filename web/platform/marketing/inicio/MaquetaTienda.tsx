import { Globe, Plus } from 'lucide-react'
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'
import { MarcoMaqueta } from '@/platform/marketing/inicio/MarcoMaqueta.tsx'

const PLATILLOS = [
  { nombre: 'Bowl de pollo', precio: 155, fondo: 'from-lime-300 to-emerald-600' },
  { nombre: 'Tacos al pastor', precio: 98, fondo: 'from-amber-300 to-red-600' },
  { nombre: 'Ensalada César', precio: 129, fondo: 'from-yellow-200 to-lime-600' },
  { nombre: 'Pastel de chocolate', precio: 79, fondo: 'from-orange-300 to-stone-700' },
]

export function MaquetaTienda() {
  return (
    <MarcoMaqueta
      etiqueta="Ejemplo de tienda en línea de un restaurante en Tavrix"
      className="bg-brasa px-8 pt-14 pb-0"
    >
      <div className="mx-auto max-w-80 overflow-hidden rounded-t-4xl border-8 border-noche border-b-0 bg-white">
        <div className="bg-noche px-4 pt-2 pb-4 text-white">
          <span className="flex items-center gap-1.5 text-[0.6875rem] text-white/75">
            <Globe className="size-3" />
            turestaurante.{dominioRaiz()}
          </span>
          <strong className="mt-2.5 block font-display text-2xl leading-none">Tu Restaurante</strong>
          <span className="mt-1.5 block text-white/75 text-xs">Abierto · Entrega en 35–45 min</span>
        </div>
        <div className="grid grid-cols-2 gap-x-3 gap-y-4 p-4">
          {PLATILLOS.map(({ nombre, precio, fondo }) => (
            <div key={nombre}>
              <div className={`relative h-24 rounded-2xl bg-linear-to-br ${fondo}`}>
                <span className="absolute right-2 bottom-2 grid size-7 place-content-center rounded-full bg-white">
                  <Plus className="size-4" strokeWidth={2.5} />
                </span>
              </div>
              <span className="mt-2 block truncate font-medium text-xs">{nombre}</span>
              <strong className="text-sm tabular-nums">${precio}</strong>
            </div>
          ))}
        </div>
        <div className="mx-4 mb-5 flex justify-between rounded-xl bg-noche px-4 py-3 font-semibold text-sm text-white tabular-nums">
          <span>Ver carrito · 3</span>
          <span>$408</span>
        </div>
      </div>
    </MarcoMaqueta>
  )
}
