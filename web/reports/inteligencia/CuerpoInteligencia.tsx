import { DollarSign, Receipt, ShoppingBag, Users } from 'lucide-react'
import { useMemo } from 'react'
import { Link } from 'react-router'
import { formatearNumero } from '@/core/cantidades/formatearNumero.ts'
import { formatearEje, formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { ClientesNuevos } from '@/reports/inteligencia/ClientesNuevos.tsx'
import {
  calcularIndicadores,
  type LecturasDeInteligencia,
} from '@/reports/inteligencia/calcularIndicadores.ts'
import { EmbudoSitio } from '@/reports/inteligencia/EmbudoSitio.tsx'
import type { PeriodoDeInteligencia } from '@/reports/inteligencia/periodosDeInteligencia.ts'
import { RendimientoClub } from '@/reports/inteligencia/RendimientoClub.tsx'
import { RendimientoPromociones } from '@/reports/inteligencia/RendimientoPromociones.tsx'
import { TarjetaKpi } from '@/reports/inteligencia/TarjetaKpi.tsx'
import { tendencia, vaPorMeses } from '@/reports/inteligencia/tendencia.ts'
import { PorQueVendimosAsi } from '@/reports/patrones/PorQueVendimosAsi.tsx'
import { Grafica } from '@/ui/Grafica.tsx'
import { GraficaPartes } from '@/ui/GraficaPartes.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface CuerpoInteligenciaProps {
  readonly lecturas: LecturasDeInteligencia
  readonly periodo: PeriodoDeInteligencia
}

export function CuerpoInteligencia({ lecturas, periodo }: CuerpoInteligenciaProps) {
  const cifras = useMemo(() => calcularIndicadores(lecturas), [lecturas])
  const puntos = tendencia(cifras.dailyRaw, periodo.dias)
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-8 sm:gap-5">
      <EmbudoSitio periodo={periodo} />
      <RendimientoClub periodo={periodo} />
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-4 lg:gap-4">
        <TarjetaKpi
          icono={DollarSign}
          titulo="Ventas netas"
          valor={formatearMoneda(cifras.ventasCur, 'lista')}
          cambio={cifras.ventasPct}
        />
        <TarjetaKpi
          icono={ShoppingBag}
          titulo="Pedidos"
          valor={formatearNumero(cifras.pedidosCur)}
          cambio={cifras.pedidosPct}
        />
        <TarjetaKpi
          icono={Receipt}
          titulo="Ticket promedio por pedido"
          valor={formatearMoneda(cifras.ticketCur, 'lista')}
          cambio={cifras.ticketPct}
        />
        <TarjetaKpi
          icono={Users}
          titulo="Clientes únicos"
          valor={formatearNumero(cifras.clientesCur)}
          cambio={cifras.clientesPct}
        />
      </div>
      <Tarjeta>
        {puntos.length > 0 ? (
          <Grafica
            titulo="Tendencia de ventas"
            forma="columnas"
            eje={vaPorMeses(periodo.dias) ? 'Mes' : 'Día'}
            puntos={puntos}
            series={[{ nombre: 'Ventas' }]}
            escribir={(monto) => formatearMoneda(monto, 'lista')}
            escribirEje={formatearEje}
          />
        ) : (
          <>
            <h2 className="font-semibold">Tendencia de ventas</h2>
            <p className="mt-2 text-sm text-muted-foreground">Sin ventas en el período.</p>
          </>
        )}
      </Tarjeta>
      <PorQueVendimosAsi dias={cifras.dailyRaw} periodo={periodo} />
      <div className="grid grid-cols-[minmax(0,1fr)] gap-8 sm:gap-5 lg:grid-cols-2">
        <Seccion titulo="Ventas por canal">
          {cifras.channels.length > 0 ? (
            <GraficaPartes
              partes={cifras.channels.map(({ etiqueta, color, ventas, count }) => ({
                nombre: etiqueta,
                valor: ventas,
                color,
                nota: count,
              }))}
              escribir={(monto) => formatearMoneda(monto, 'lista')}
            />
          ) : (
            <p className="text-sm text-muted-foreground">Sin datos.</p>
          )}
        </Seccion>
        <ClientesNuevos de={cifras} />
      </div>
      <RendimientoPromociones promos={cifras.promos} cortesias={cifras.cortesias} />
      <StatStrip
        items={[
          {
            etiqueta: 'Demanda fuera de cobertura',
            valor: cifras.missCur,
            nota: (
              <>
                querían domicilio y no alcanzaban ·{' '}
                <Enlace a="/pos/sucursales">Revisar zonas de reparto</Enlace>
              </>
            ),
          },
          // Only where something collects them.
          ...(cifras.avgRating === null
            ? []
            : [
                {
                  etiqueta: 'Satisfacción (bot)',
                  valor: `${cifras.avgRating.toFixed(1)} ★`,
                  nota: `de ${cifras.fbCount} calificaciones del período`,
                },
              ]),
        ]}
      />
      <p className="text-sm text-muted-foreground">
        Ventas netas: total menos descuentos de las cuentas pagadas, sin propinas. Complementa el{' '}
        <Enlace a="/pos/dashboard">Dashboard</Enlace> (hoy) y <Enlace a="/pos/reportes">Reportes</Enlace>{' '}
        (detalle).
      </p>
    </div>
  )
}

function Enlace({ a, children }: { readonly a: string; readonly children: string }) {
  return (
    <Link to={a} className="-my-3 inline-block py-3 font-medium text-enfasis underline underline-offset-4">
      {children}
    </Link>
  )
}
