/*
 * Draws the room as a grid of cards under a line that counts free and occupied tables. For each
 * table it picks the open orders, derives the state from them and the finished items, and passes
 * both on to the card with the actions allowed. Administrators also get usage figures, which
 * arrive separately and allow sorting by use. While loading, or with no tables, a placeholder or a
 * message takes the grid's place.
 */
import { Armchair, ArrowDown01, TrendingUp } from 'lucide-react'
import { useState } from 'react'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { pedidosAbiertosDeMesa } from '@/pos/cuentaDigital/cuentaDigital.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { type AccionDeMesa, accionesDeMesa } from '@/service/mesas/accionesDeMesa.ts'
import { estadoDeMesa } from '@/service/mesas/estadoDeMesa.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { TarjetaMesa } from '@/service/mesas/TarjetaMesa.tsx'
import { useOcupacionMesas } from '@/service/ocupacion/useOcupacionMesas.ts'
import { ZonasMasUsadas } from '@/service/ocupacion/ZonasMasUsadas.tsx'
import { Button } from '@/ui/Button.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { unaParada } from '@/ui/unaParada.ts'
import { useMovil } from '@/ui/useMovil.ts'
import { variosRef } from '@/ui/variosRef.ts'

/**
 * Counts as zero when sorting by use, and makes the card say 'Sin pedidos'.
 */
const SIN_USO = { orderCount: 0, percentage: 0 }
// The keyboard leads back up to a card below the page's header, not under it.
const REJILLA =
  'grid grid-cols-[repeat(auto-fill,minmax(9.75rem,1fr))] gap-2 md:gap-3 [&_button]:scroll-mt-18'

const HASTA_ASENTARSE_MS = 500

/**
 * Marks the list half a second after it is attached; the cards' `content-visibility` class waits
 * for that mark. The attribute is set on the element itself, so no render is needed. The returned
 * function stops the timer, so that a list removed earlier is not marked.
 */
function asentar(lista: HTMLElement | null) {
  const reloj = setTimeout(() => lista?.setAttribute('data-asentada', ''), HASTA_ASENTARSE_MS)
  return () => clearTimeout(reloj)
}
/**
 * Made once, outside the component: a new function on each render would be attached anew and start
 * the timer again.
 */
const rejilla = variosRef(unaParada, asentar)

interface RejillaMesasProps {
  readonly mesas: readonly Mesa[]
  readonly pedidos: readonly PedidoAbierto[]
  readonly terminados: ReadonlySet<string>
  readonly cargando: boolean
  readonly onAbrir: (mesa: Mesa) => void
  readonly onAccion: (mesa: Mesa, accion: AccionDeMesa | 'eliminar') => void
}

/** All tables with their state, and for the administrator how much each is used. */
export function RejillaMesas({ mesas, pedidos, terminados, cargando, onAbrir, onAccion }: RejillaMesasProps) {
  const { role } = useAuth()
  const { enLinea } = useConexion()
  const movil = useMovil()
  const ahora = useAhora(60_000)
  const ocupacion = useOcupacionMesas(role === 'admin')
  // Three cases: true for an administrator whose figures are there, undefined while they are
  // awaited, false for everyone else. The row is measured only with the figures in it, and `alto`
  // reserves its height.
  const { alto, medir } = useLugarGuardado(
    'uso-de-mesas',
    role === 'admin' ? (ocupacion ? true : undefined) : false,
  )
  const [porUso, setPorUso] = useState(false)

  // Asked before the empty case, since a list that is still loading may be empty and would be
  // announced as a room without tables. All hooks stand above these returns.
  if (cargando) {
    return (
      <div role="status" aria-label="Cargando las mesas" className={REJILLA}>
        {['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'].map((lugar) => (
          <Esqueleto key={lugar} className="h-22.5 rounded-xl md:h-24" />
        ))}
      </div>
    )
  }
  if (mesas.length === 0) {
    return (
      <EstadoVacio
        icono={Armchair}
        titulo={enLinea ? 'Aún no hay mesas' : 'Este equipo todavía no conoce las mesas'}
        texto={
          !enLinea
            ? 'Se verán cuando vuelva el internet.'
            : role !== 'admin'
              ? 'Pide al administrador que las agregue.'
              : movil
                ? 'Agrega la primera desde una computadora o tableta.'
                : 'Crea la primera con "Agregar Mesa".'
        }
      />
    )
  }

  // Without figures the optional chain gives undefined, from which `Map` makes an empty map.
  const usos = new Map(ocupacion?.tables.map((uso) => [uso.tableId, uso]))
  // A table that was added since has had no guests.
  const usoDe = ({ id }: Mesa) => usos.get(id) ?? SIN_USO
  // Copied first, because `sort` works in place and would reorder the caller's list. Larger counts
  // come first: for 12 and 5 the comparison gives 5 - 12 = -7, which puts the 12 ahead. Equal
  // counts keep the order they came in.
  const ordenadas = porUso
    ? [...mesas].sort((una, otra) => usoDe(otra).orderCount - usoDe(una).orderCount)
    : mesas
  const filas = ordenadas.map((mesa) => {
    const suyos = pedidosAbiertosDeMesa(pedidos, mesa.id)
    return { mesa, suyos, estado: estadoDeMesa(suyos, terminados) }
  })
  // Whatever is not free counts as occupied, 'lista' included: of 30 tables with 18 free, 12 are
  // shown as occupied.
  const libres = filas.filter(({ estado }) => estado === 'libre').length

  // An administrator's card gets null for `uso` until the figures come, and other roles get
  // undefined, which leaves the line out. A single order marked `offline` is enough to set
  // `porSincronizar` for its table.
  return (
    <div className="grid gap-3">
      <div
        ref={ocupacion ? medir : undefined}
        style={{ minHeight: alto || undefined }}
        className="flex min-h-9 flex-wrap items-center gap-x-5 gap-y-2"
      >
        <p className="text-sm text-muted-foreground tabular-nums">
          <b className="font-semibold text-foreground">{libres}</b> {libres === 1 ? 'libre' : 'libres'} ·{' '}
          <b className="font-semibold text-foreground">{filas.length - libres}</b>{' '}
          {filas.length - libres === 1 ? 'ocupada' : 'ocupadas'}
        </p>
        {ocupacion && (
          <>
            <ZonasMasUsadas areas={ocupacion.areas} />
            <Button
              variant="outline"
              size="sm"
              className="ml-auto pointer-coarse:h-11"
              onClick={() => setPorUso(!porUso)}
            >
              {porUso ? <ArrowDown01 aria-hidden /> : <TrendingUp aria-hidden />}
              {porUso ? 'Ordenar por número' : 'Más usadas primero'}
            </Button>
          </>
        )}
      </div>
      <ul ref={rejilla} className={REJILLA}>
        {filas.map(({ mesa, suyos, estado }) => (
          <TarjetaMesa
            key={mesa.id}
            mesa={mesa}
            estado={estado}
            pedido={suyos[0]}
            ahora={ahora}
            uso={ocupacion ? usoDe(mesa) : role === 'admin' ? null : undefined}
            acciones={accionesDeMesa({
              rol: role,
              estado,
              enLinea,
              porSincronizar: suyos.some(({ offline }) => offline),
            })}
            onAbrir={() => onAbrir(mesa)}
            onAccion={(accion) => onAccion(mesa, accion)}
          />
        ))}
      </ul>
    </div>
  )
}
