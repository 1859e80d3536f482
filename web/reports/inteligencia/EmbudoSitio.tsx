import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import type { PeriodoDeInteligencia } from '@/reports/inteligencia/periodosDeInteligencia.ts'
import { TarjetaConPeriodo, usePeriodoDeTarjeta } from '@/reports/inteligencia/TarjetaConPeriodo.tsx'
import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { Cargando } from '@/ui/Cargando.tsx'

const ENTRE_LECTURAS_MS = 120_000
interface Embudo {
  readonly sesiones: number
  readonly vieron_platillo: number
  readonly agregaron: number
  readonly checkout: number
  readonly compraron: number
  readonly visitantes: number
  readonly venta: number
  readonly por_origen: readonly {
    readonly origen: string
    readonly sesiones: number
    readonly compras: number
  }[]
  readonly por_dispositivo: readonly {
    readonly dispositivo: string
    readonly sesiones: number
    readonly compras: number
  }[]
  readonly platillos: readonly {
    readonly platillo: string
    readonly vistas: number
    readonly agregados: number
  }[]
}

/** How many of those who visit the site get as far as buying. */
export function EmbudoSitio({ periodo: dePagina }: { readonly periodo: PeriodoDeInteligencia }) {
  const periodo = usePeriodoDeTarjeta(dePagina)
  const { data } = useQuery({
    queryKey: ['embudo-sitio', idEmpresaActual(), periodo.dias],
    queryFn: () => leerEmbudo(periodo.dias),
    refetchInterval: ENTRE_LECTURAS_MS,
  })
  const { hueco, medir } = useLugarGuardado('embudo-sitio', data ? true : undefined)
  return (
    <TarjetaConPeriodo titulo="Embudo del sitio web" periodo={periodo} opciones={[1, 7, 30, 90]}>
      {!data ? (
        (hueco ?? (
          <div className="grid min-h-90 place-content-center">
            <Cargando />
          </div>
        ))
      ) : (
        <div ref={medir} className="grid grid-cols-1 gap-4">
          {data.sesiones === 0 ? (
            <p className="text-sm text-muted-foreground">Aún no hay visitas registradas en este periodo.</p>
          ) : (
            <Cuerpo embudo={data} />
          )}
        </div>
      )}
    </TarjetaConPeriodo>
  )
}

/** A share in percent, with a decimal below 10; a dash where there is no whole. */
export function parteDelEmbudo(parte: number, todo: number): string {
  return todo > 0 ? `${((parte / todo) * 100).toFixed(parte / todo < 0.1 ? 1 : 0)}%` : '—'
}

function Cuerpo({ embudo }: { readonly embudo: Embudo }) {
  const pasos = [
    { nombre: 'Visitas al sitio', cuantos: embudo.sesiones },
    { nombre: 'Vieron un platillo', cuantos: embudo.vieron_platillo },
    { nombre: 'Agregaron al carrito', cuantos: embudo.agregaron },
    { nombre: 'Llegaron al checkout', cuantos: embudo.checkout },
    { nombre: 'Compraron', cuantos: embudo.compraron },
  ]
  const mayor = Math.max(1, ...pasos.map(({ cuantos }) => cuantos))
  return (
    <>
      <p className="text-sm text-muted-foreground tabular-nums">
        <span className="font-display text-3xl font-bold text-foreground">
          {parteDelEmbudo(embudo.compraron, embudo.sesiones)}
        </span>{' '}
        de las visitas termina en compra · {embudo.visitantes} visitantes ·{' '}
        {formatearMoneda(embudo.venta, 'lista')} vendidos
      </p>
      <ol className="grid gap-3 text-sm">
        {pasos.map(({ nombre, cuantos }, lugar) => {
          const anterior = pasos[lugar - 1]
          return (
            <li key={nombre} className="grid gap-1">
              <p className="flex items-baseline gap-x-2 tabular-nums max-[17rem]:flex-wrap sm:gap-x-3">
                <span className="mr-auto">{nombre}</span>
                {anterior && (
                  <span className="text-right text-xs text-muted-foreground">
                    {parteDelEmbudo(cuantos, anterior.cuantos)} del paso anterior
                  </span>
                )}
                <span className="min-w-8 text-right font-medium">{cuantos}</span>
              </p>
              <BarraAvance valor={Math.max(2, (cuantos / mayor) * 100)} className="h-2.5" />
            </li>
          )
        })}
      </ol>
      <div className="grid grid-cols-1 gap-x-8 gap-y-5 @md:grid-cols-[repeat(auto-fit,minmax(18rem,1fr))]">
        <Lista titulo="De dónde llegan">
          {embudo.por_origen.map(({ origen, sesiones, compras }) => (
            <Renglon key={origen} nombre={origen}>
              {sesiones} visitas · {compras} compras
            </Renglon>
          ))}
        </Lista>
        <Lista titulo="Dispositivo">
          {embudo.por_dispositivo.map(({ dispositivo, sesiones, compras }) => (
            <Renglon key={dispositivo} nombre={conMayuscula(dispositivo)}>
              {sesiones} visitas · {parteDelEmbudo(compras, sesiones)} compra
            </Renglon>
          ))}
        </Lista>
        <Lista titulo="Platillos más vistos">
          {embudo.platillos.map(({ platillo, vistas, agregados }) => (
            <Renglon key={platillo} nombre={platillo}>
              {vistas} vistas · {parteDelEmbudo(agregados, vistas)} agrega
            </Renglon>
          ))}
          {embudo.platillos.length === 0 && <li className="text-muted-foreground">Sin datos todavía.</li>}
        </Lista>
      </div>
    </>
  )
}

function Lista({ titulo, children }: { readonly titulo: string; readonly children: ReactNode }) {
  return (
    <section aria-label={titulo}>
      <h3 className="mb-2 text-sm font-medium">{titulo}</h3>
      <ul className="grid grid-cols-1 gap-1.5 text-sm">{children}</ul>
    </section>
  )
}

function Renglon({ nombre, children }: { readonly nombre: string; readonly children: ReactNode }) {
  return (
    <li className="flex justify-between gap-3">
      <span className="min-w-0 truncate" title={nombre}>
        {nombre}
      </span>
      <span className="shrink-0 text-muted-foreground tabular-nums">{children}</span>
    </li>
  )
}

async function leerEmbudo(p_days: number): Promise<Embudo> {
  const { data } = await clienteBackend.rpc('site_funnel', { p_days }).throwOnError()
  return conForma<Embudo>(data)
}
