/*
 * Draws a sample of a restaurant's screens from fixed data, with the name and the address from the
 * props at the top. CSS classes move the orders and the courier, while a timer in VentaDeHoy moves
 * the sales figure. Both depend on one flag, quieta, which is on while the page is hidden or the
 * person prefers less motion. The whole drawing is hidden from screen readers, as nothing in it
 * can be used.
 */
import { clsx } from 'clsx'
import { Globe, Phone, Store } from 'lucide-react'
import { type CSSProperties, useEffect, useState } from 'react'
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'
import '@/platform/signup/escena.css'
import { usePaginaOculta } from '@/platform/signup/usePaginaOculta.ts'
import { usePrefiereMenosMovimiento } from '@/platform/signup/usePrefiereMenosMovimiento.ts'
import { siguienteVenta, VENTA_INICIAL } from '@/platform/signup/ventaDeMuestra.ts'

const CANALES = [
  { icono: Store, nombre: 'Mostrador' },
  { icono: Phone, nombre: 'Teléfono' },
  { icono: Globe, nombre: 'Web' },
]
/**
 * Three names are built into the layout: the row has three grid columns, and a card is (100% -
 * 1rem) / 3 wide, a third of what two gaps of 0.5rem leave. One more column means changing both.
 */
const COLUMNAS = ['Nueva', 'Preparando', 'Lista']
/**
 * The index of a card sets its --columna (0, 1, 2) and its animation delay (0s, -3s, -6s). A
 * negative delay starts the animation as if it had already run for that long, which keeps the
 * cards apart from each other. The delivery panel below names #213 in its own text, so that number
 * has to be changed in both places.
 */
const COMANDAS = [
  { folio: '#211', platillo: 'Mesa 4', color: 'border-brasa' },
  { folio: '#212', platillo: 'Para llevar', color: 'border-amber-300' },
  { folio: '#213', platillo: 'A domicilio', color: 'border-emerald-400' },
]
const TARJETA = 'rounded-xl bg-white/6 p-4 ring-1 ring-white/10 ring-inset'

interface EscenaProductoProps {
  readonly nombre: string
  readonly slug: string
}

/** The restaurant at work, under the name that is being typed. */
export function EscenaProducto({ nombre, slug }: EscenaProductoProps) {
  const menosMovimiento = usePrefiereMenosMovimiento()
  // The hook has to stand to the left of the ||. On the right it would be skipped whenever the
  // other value is true, and React needs the same hooks in the same order at each render.
  const quieta = usePaginaOculta() || menosMovimiento
  // The name is trimmed before it is tested, so one made of blanks still gives the letter T and
  // the sample name. The initial is made upper case by CSS alone: "la casa" gives "l", shown as
  // "L".
  return (
    <div aria-hidden className={clsx('grid gap-3 text-sm text-white', quieta && 'escena-quieta')}>
      <div className={clsx(TARJETA, 'flex items-center gap-3')}>
        <span className="grid size-11 shrink-0 place-content-center rounded-lg bg-brasa font-display text-xl font-bold text-noche uppercase">
          {nombre.trim().charAt(0) || 'T'}
        </span>
        <span className="min-w-0 grow">
          <strong className="block truncate text-base">
            {nombre.trim() || (
              <>
                Tu restaurante<span className="escena-cursor ml-0.5 font-normal text-brasa">|</span>
              </>
            )}
          </strong>
          <span className="block truncate text-white/70">
            {slug || 'turestaurante'}.{dominioRaiz()}
          </span>
        </span>
        <span className="rounded-full bg-emerald-400/15 px-2.5 py-1 text-xs font-medium text-emerald-300">
          Abierto
        </span>
      </div>

      <div className="grid grid-cols-3 gap-2">
        {CANALES.map(({ icono: Icono, nombre }) => (
          <span key={nombre} className={clsx(TARJETA, 'flex items-center gap-2 px-3 py-2.5 text-xs')}>
            <Icono className="size-4 shrink-0 text-brasa" /> {nombre}
          </span>
        ))}
      </div>

      <div className={TARJETA}>
        <Encabezado titulo="Cocina" nota="en vivo" />
        <div className="grid grid-cols-3 gap-2 text-xs text-white/60">
          {COLUMNAS.map((columna) => (
            <span key={columna}>{columna}</span>
          ))}
        </div>
        <div className="relative mt-2 h-13">
          {COMANDAS.map(({ folio, platillo, color }, lugar) => (
            <span
              key={folio}
              style={{ '--columna': lugar, animationDelay: `${-3 * lugar}s` } as CSSProperties}
              className={clsx(
                'escena-comanda absolute top-0 left-0 w-[calc((100%-1rem)/3)] rounded-md border-l-3 bg-white/10 px-2 py-1.5 text-xs',
                color,
              )}
            >
              <strong className="block">{folio}</strong>
              <span className="block truncate text-white/70">{platillo}</span>
            </span>
          ))}
        </div>
      </div>

      <div className="grid grid-cols-[1.25fr_1fr] gap-3">
        <div className={TARJETA}>
          <Encabezado titulo="Reparto" nota="#213 en camino" />
          <svg viewBox="0 0 300 56" className="w-full" aria-hidden>
            <path
              d="M8 44 H92 V14 H186 V36 H292"
              fill="none"
              stroke="#ffffff40"
              strokeWidth="4"
              strokeLinejoin="round"
            />
            <circle cx="292" cy="36" r="7" fill="#34d399" />
            <circle r="9" fill="#ff7a45" className="escena-repartidor" />
          </svg>
        </div>
        <VentaDeHoy quieta={quieta} />
      </div>
    </div>
  )
}

function Encabezado({ titulo, nota }: { readonly titulo: string; readonly nota: string }) {
  return (
    <p className="mb-2.5 flex items-baseline justify-between gap-2">
      <strong>{titulo}</strong>
      <span className="truncate text-xs text-white/60">{nota}</span>
    </p>
  )
}

/**
 * After a pause the timer starts anew, so the next sale comes a full interval after the scene
 * moves again.
 */
const ENTRE_VENTAS_MS = 3_000

/**
 * The sale is kept in this component and not in the scene, so that a tick renders this panel
 * alone.
 */
function VentaDeHoy({ quieta }: { readonly quieta: boolean }) {
  const [venta, setVenta] = useState(VENTA_INICIAL)
  useEffect(() => {
    // Without a timer the last figure stays on the screen, and the count goes on from it later.
    if (quieta) return
    // The function itself is passed, and React calls it with the latest sale. The effect therefore
    // need not depend on venta, which would set up a new timer after each sale.
    const reloj = setInterval(() => setVenta(siguienteVenta), ENTRE_VENTAS_MS)
    return () => clearInterval(reloj)
  }, [quieta])
  return (
    <div className={TARJETA}>
      <strong className="block">Venta de hoy</strong>
      <span className="mt-2 block font-display text-2xl font-bold tabular-nums">
        ${venta.monto.toLocaleString('es-MX')}
      </span>
      <span className="text-xs text-white/60 tabular-nums">{venta.pedidos} pedidos</span>
    </div>
  )
}
