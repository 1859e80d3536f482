import { ChevronRight, Grid3x3, LoaderCircle } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { agrupar } from '@/core/colecciones/agrupar.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { TarjetaDeAjustes } from '@/kitchen/ajustes/TarjetaDeAjustes.tsx'
import type { AreaCocina } from '@/kitchen/areas/AreaCocina.ts'
import {
  alternarSeleccion,
  mismaSeleccion,
  NO_VA,
  seleccionDePlatillo,
} from '@/menu/areas/areasDePlatillo.ts'
import { cambiarAreas } from '@/menu/areas/cambiarAreas.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { unirClases } from '@/ui/unirClases.ts'
import { useTarea } from '@/ui/useTarea.ts'

type Platillo = Pick<
  Fila<'products'>,
  'id' | 'name' | 'category_id' | 'available' | 'work_area_id' | 'areas_extra' | 'no_va_a_cocina'
>

interface TarjetaAreasPorPlatilloProps {
  /** All areas of the branch, also those that are switched off. */
  readonly areas: readonly AreaCocina[]
}

/** Which areas make which dish. */
export function TarjetaAreasPorPlatillo({ areas }: TarjetaAreasPorPlatilloProps) {
  const { datos: carta } = useLectura({
    clave: ['areas-por-platillo'],
    leer: leerCarta,
    alFallar: 'No se pudieron leer los platillos',
  })
  return carta ? (
    <Matriz areas={areas} {...carta} />
  ) : (
    <TarjetaDeAjustes icono={Grid3x3} titulo="Platillos por área" texto="Qué pantalla ve cada platillo.">
      <Cargando />
    </TarjetaDeAjustes>
  )
}

async function leerCarta() {
  const limite = limiteDeEspera()
  const [productos, categorias] = await Promise.all([
    clienteBackend
      .from('products')
      .select('id, name, category_id, available, work_area_id, areas_extra, no_va_a_cocina')
      .order('name')
      .order('id')
      .abortSignal(limite)
      .throwOnError(),
    clienteBackend
      .from('categories')
      .select('id, name')
      .order('display_order')
      .order('id')
      .abortSignal(limite)
      .throwOnError(),
  ])
  return { platillos: productos.data, categorias: categorias.data }
}

interface MatrizProps extends TarjetaAreasPorPlatilloProps {
  readonly platillos: readonly Platillo[]
  readonly categorias: readonly { readonly id: string; readonly name: string }[]
}

function Matriz({ areas, platillos: leidos, categorias }: MatrizProps) {
  const [platillos, setPlatillos] = useState(leidos)
  const deSucursal = new Set(areas.map(({ id }) => id))
  const seleccionDe = (platillo: Platillo) => seleccionDePlatillo(platillo, deSucursal)
  const sinArea = platillos.filter(
    (platillo) => platillo.available && !platillo.no_va_a_cocina && seleccionDe(platillo).length === 0,
  ).length
  const porCategoria = agrupar(platillos, ({ category_id }) => category_id)
  const opciones = [
    ...areas.filter(({ is_active }) => is_active).map(({ id, name }) => ({ id, name })),
    { id: NO_VA, name: 'No va a cocina', detalle: 'No se prepara: no sale en las pantallas de área' },
  ]

  const guardar: Guardar = async (suyos, antes, seleccion) => {
    try {
      const ids = suyos.map(({ id }) => id)
      const destinos = await cambiarAreas({ platillos: ids, deSucursal, antes, seleccion })
      setPlatillos((previos) => previos.map((platillo) => ({ ...platillo, ...destinos.get(platillo.id) })))
    } catch (causa) {
      avisar.error(`No se pudo guardar: ${mensajeDeError(causa)}`)
    }
  }

  return (
    <TarjetaDeAjustes
      icono={Grid3x3}
      titulo="Platillos por área"
      falta={sinArea > 0 && `Hay ${sinArea} platillos disponibles sin área.`}
      texto={
        <>
          Qué pantalla ve cada platillo. Un platillo puede ir a varias áreas (por ejemplo los empanizados, a
          Sushi y a Cocina). Lo que no tiene área sale en todas las pantallas.
          {platillos.length === 0 && ' Los platillos aparecerán aquí cuando estén en "Menú y promociones".'}
        </>
      }
    >
      <ul className="-mx-5 -mb-5 divide-y border-t">
        {categorias.map(({ id, name }) => {
          const suyos = porCategoria.get(id)
          if (!suyos) return null
          return (
            <Grupo
              key={id}
              nombre={name}
              platillos={suyos}
              opciones={opciones}
              seleccionDe={seleccionDe}
              guardar={guardar}
            />
          )
        })}
      </ul>
    </TarjetaDeAjustes>
  )
}

interface Opcion {
  readonly id: string
  readonly name: string
  readonly detalle?: string
}

type Guardar = (
  platillos: readonly Platillo[],
  /** Null where they differ. */
  antes: readonly string[] | null,
  seleccion: readonly string[],
) => Promise<void>

interface GrupoProps {
  readonly nombre: string
  readonly platillos: readonly Platillo[]
  readonly opciones: readonly Opcion[]
  readonly seleccionDe: (platillo: Platillo) => string[]
  readonly guardar: Guardar
}

function Grupo({ nombre, platillos, opciones, seleccionDe, guardar }: GrupoProps) {
  const [abierto, setAbierto] = useState(false)
  const idLista = useId()
  const [primera = [], ...otras] = platillos.map(seleccionDe)
  const mezclado = !otras.every((seleccion) => mismaSeleccion(primera, seleccion))
  return (
    <li>
      <Renglon
        etiqueta={nombre}
        opciones={opciones}
        seleccion={mezclado ? [] : primera}
        mezclado={mezclado}
        guardar={(seleccion) => guardar(platillos, mezclado ? null : primera, seleccion)}
      >
        <button
          type="button"
          aria-expanded={abierto}
          aria-controls={idLista}
          onClick={() => setAbierto(!abierto)}
          className="flex min-h-11 w-full items-center gap-2 text-left font-medium"
        >
          <ChevronRight
            aria-hidden
            className={unirClases('size-4 shrink-0 transition-transform', abierto && 'rotate-90')}
          />
          <span className="min-w-0 break-words">
            {nombre} <span className="text-muted-foreground tabular-nums">({platillos.length})</span>
          </span>
        </button>
      </Renglon>
      {abierto && (
        <ul id={idLista} className="divide-y border-t bg-muted/30">
          {platillos.map((platillo) => (
            <li key={platillo.id}>
              <Renglon
                etiqueta={platillo.name}
                opciones={opciones}
                seleccion={seleccionDe(platillo)}
                guardar={(seleccion) => guardar([platillo], seleccionDe(platillo), seleccion)}
              >
                <span
                  className={unirClases(
                    'block pl-6 text-sm break-words',
                    !platillo.available && 'text-muted-foreground line-through',
                  )}
                >
                  {platillo.name}
                </span>
              </Renglon>
            </li>
          ))}
        </ul>
      )}
    </li>
  )
}

interface RenglonProps {
  readonly etiqueta: string
  readonly opciones: readonly Opcion[]
  readonly seleccion: readonly string[]
  readonly mezclado?: boolean
  readonly guardar: (seleccion: readonly string[]) => Promise<void>
  readonly children: ReactNode
}

function Renglon({ etiqueta, opciones, seleccion, mezclado, guardar, children }: RenglonProps) {
  const [guardando, alternar] = useTarea(async (elegida: string) =>
    guardar(alternarSeleccion(seleccion, elegida)),
  )

  return (
    <div className="grid grid-cols-[minmax(0,1fr)] items-center gap-x-6 px-5 py-2 md:grid-cols-[14rem_1fr] xl:grid-cols-[18rem_1fr]">
      {children}
      <fieldset
        aria-label={`Áreas de ${etiqueta}`}
        ref={mostrarQueSigue}
        className="flex min-w-0 items-center gap-1.5 py-1 max-md:-mx-5 max-md:overflow-x-auto max-md:px-5 max-md:[scrollbar-width:none] md:flex-wrap"
      >
        {opciones.map(({ id, name, detalle }) => (
          <button
            key={id}
            type="button"
            title={detalle}
            aria-pressed={seleccion.includes(id)}
            aria-disabled={guardando}
            onClick={() => guardando || alternar(id)}
            className="min-h-9 shrink-0 rounded-full border bg-card px-3.5 text-sm select-none hover:bg-accent aria-disabled:opacity-60 aria-pressed:border-primary aria-pressed:bg-primary aria-pressed:text-primary-foreground aria-pressed:inset-ring aria-pressed:inset-ring-orilla pointer-coarse:min-h-11"
          >
            {name}
          </button>
        ))}
        {mezclado && <span className="px-1 text-sm text-warning max-md:-order-1 max-md:pl-0">mezclado</span>}
        {guardando && <LoaderCircle role="status" aria-label="Guardando" className="size-4 animate-spin" />}
      </fieldset>
    </div>
  )
}
