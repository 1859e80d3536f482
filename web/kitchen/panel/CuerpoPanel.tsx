/*
 * Lays out one day of kitchen figures that the caller has already read; nothing here fetches. The
 * whole DatosPanel comes in at the top and is cut into a strip of totals, an hourly chart and
 * tables, with ready cells handed to TablaPanel. Finished work is drawn from stored minutes, while
 * the open rounds are measured against a running clock and so appear only for a live day.
 */
import type { ReactNode } from 'react'
import { minutosDesde } from '@/core/fechas/minutosDesde.ts'
import { type CifraDeTira, StatStrip } from '@/core/marco/StatStrip.tsx'
import { etiquetaTipoPedido } from '@/core/pedidos/etiquetaTipoPedido.ts'
import type { DatosPanel } from '@/kitchen/panel/DatosPanel.ts'
import { RitmoPorHora } from '@/kitchen/panel/RitmoPorHora.tsx'
import { TablaPanel } from '@/kitchen/panel/TablaPanel.tsx'
import { horaCorta } from '@/kitchen/pantalla/horaCorta.ts'
import { useCadaSegundo } from '@/kitchen/pantalla/useCadaSegundo.ts'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface CuerpoPanelProps {
  readonly datos: DatosPanel
  /**
   * True when the day shown is today. It decides whether the table of open rounds is mounted, and
   * with it the clock that table runs on.
   */
  readonly enVivo: boolean
}

export function CuerpoPanel({ datos, enVivo }: CuerpoPanelProps) {
  return (
    <div className="grid grid-cols-1 gap-5">
      <StatStrip items={cifras(datos)} />
      <div className="grid grid-cols-1 items-start gap-5 lg:grid-cols-2">
        {enVivo && <EnLaLumbre datos={datos} />}
        <div className="grid grid-cols-1 gap-5">
          <Apartado titulo="Ritmo por hora">
            <RitmoPorHora horas={datos.por_hora} />
          </Apartado>
          <Apartado titulo="Áreas">
            <TablaPanel
              cabeza={['Área', 'Platillos', 'Promedio']}
              filas={datos.areas.map(({ nombre, platillos, promedio_min }) => ({
                id: nombre,
                celdas: [nombre, platillos, minutos(promedio_min)],
              }))}
            />
          </Apartado>
        </div>
        <Apartado titulo={`Tardaron más de ${datos.minutos_rojo} min`}>
          <TablaPanel
            cabeza={['Comanda', 'Entró', 'Tardó']}
            filas={datos.tardadas.map((comanda) => ({
              id: comanda.ronda,
              celdas: [
                <Nombre key="nombre" {...comanda} />,
                horaCorta(comanda.creado_en),
                minutos(comanda.minutos),
              ],
            }))}
            vacio="Ninguna comanda terminada se atrasó."
          />
        </Apartado>
      </div>
    </div>
  )
}

function cifras({ comandas, terminadas, en_curso, a_tiempo, promedio_min, minutos_rojo }: DatosPanel) {
  // With nothing finished there is no share to give, so null stands for it and the strip shows a
  // dash instead of the NaN of 0 / 0. With 17 of 20 on time it is 85.
  const porcentaje = terminadas > 0 ? Math.round((a_tiempo / terminadas) * 100) : null
  // The tone follows the rounded share, so 43 of 54 (79.6) counts as 80 and gets 'success'. From
  // 60 to 79 it is 'warning', below that 'destructive', and null has no tone.
  const tono =
    porcentaje === null
      ? undefined
      : porcentaje >= 80
        ? 'success'
        : porcentaje >= 60
          ? 'warning'
          : 'destructive'
  // Spreading an undefined tono adds nothing, so that entry then has no tono key at all.
  const lista: CifraDeTira[] = [
    { etiqueta: 'Comandas', valor: comandas, nota: `${terminadas} terminadas` },
    { etiqueta: 'En curso', valor: en_curso },
    {
      etiqueta: 'A tiempo',
      valor: porcentaje === null ? '—' : `${porcentaje} %`,
      nota: `en ${minutos_rojo} min o menos`,
      ...(tono && { tono }),
    },
    { etiqueta: 'Promedio', valor: minutos(promedio_min), nota: 'de la entrada al último platillo' },
  ]
  return lista
}

/** What waits right now, the longest first. */
function EnLaLumbre({ datos: { abiertas, minutos_rojo } }: { readonly datos: DatosPanel }) {
  // Cutting the time down to the whole minute keeps this value the same for sixty seconds: 125,000
  // ms becomes 120,000.
  const ahora = useCadaSegundo((momento) => Math.floor(momento / 60_000) * 60_000)
  return (
    <Apartado titulo="En la lumbre" className="lg:max-h-[44rem] lg:overflow-y-auto">
      <TablaPanel
        cabeza={['Comanda', 'Faltan', 'Lleva']}
        filas={abiertas.map((comanda) => {
          // Worked out anew from the creation time on each render, and red from exactly
          // minutos_rojo upwards. The rows keep the order they have in abiertas; nothing sorts
          // them here.
          const espera = minutosDesde(comanda.creado_en, ahora)
          return {
            id: comanda.ronda,
            celdas: [
              <Nombre key="nombre" {...comanda} />,
              comanda.pendientes,
              <span
                key="espera"
                className={espera >= minutos_rojo ? 'font-semibold text-destructive' : undefined}
              >
                {espera} min
              </span>,
            ],
          }
        })}
        vacio="Nada pendiente por preparar."
      />
    </Apartado>
  )
}

/**
 * Takes a row of either list, spread into props, since both carry the fields of a round. Without a
 * folio the separator goes too.
 */
function Nombre(comanda: DatosPanel['abiertas'][number] | DatosPanel['tardadas'][number]) {
  return (
    <>
      {etiquetaTipoPedido(comanda).corto}
      {comanda.folio && <span className="text-muted-foreground"> · #{comanda.folio}</span>}
    </>
  )
}

interface ApartadoProps {
  readonly titulo: string
  readonly className?: string
  readonly children: ReactNode
}

function Apartado({ titulo, className, children }: ApartadoProps) {
  return (
    <Tarjeta className={className}>
      <h2 className="mb-3 font-semibold">{titulo}</h2>
      {children}
    </Tarjeta>
  )
}

/**
 * Only null becomes a dash: an average of 0 still reads "0 min", and 12.4 reads "12 min".
 */
const minutos = (valor: number | null) => (valor === null ? '—' : `${Math.round(valor)} min`)
