import { useQuery } from '@tanstack/react-query'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { masDias } from '@/core/fechas/masDias.ts'
import { type CifraDeTira, StatStrip } from '@/core/marco/StatStrip.tsx'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { type ClubResumen, leerClubResumen } from '@/finance/saldos/ClubResumen.ts'
import { porcentajeDe } from '@/reports/cifras/porcentajeDe.ts'
import type { PeriodoDeInteligencia } from '@/reports/inteligencia/periodosDeInteligencia.ts'
import { TarjetaConPeriodo, usePeriodoDeTarjeta } from '@/reports/inteligencia/TarjetaConPeriodo.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

const CINCO_MINUTOS_MS = 5 * 60 * 1000

/** Whether the loyalty club pays. A restaurant that never had one sees nothing of it. */
export function RendimientoClub({ periodo: dePagina }: { readonly periodo: PeriodoDeInteligencia }) {
  const { currentBranchId: sucursal } = useBranch()
  const periodo = usePeriodoDeTarjeta(dePagina)
  const hoy = fechaHoyEnZona()
  const { data, isError } = useQuery({
    queryKey: ['rendimiento-club', periodo.dias, sucursal, hoy],
    queryFn: () => leerClubResumen(masDias(hoy, 1 - periodo.dias), hoy, sucursal),
    staleTime: CINCO_MINUTOS_MS,
    // The card must not go away while another period is on its way.
    placeholderData: (anterior) => anterior,
  })
  const hay = data ? data.activo || data.miembros > 0 : isError ? false : undefined
  const { hueco, medir } = useLugarGuardado('rendimiento-club', hay)
  if (!data || !hay) return hueco
  return (
    <TarjetaConPeriodo
      ref={medir}
      titulo={nombreClubLealtad()}
      junto={!data.activo && <Insignia>apagado</Insignia>}
      periodo={periodo}
      opciones={[7, 30, 90]}
    >
      <StatStrip items={cifrasDelClub(data)} className="[&>div]:basis-[30%]" />
      <p className="text-sm text-muted-foreground">
        El Club conviene mientras los miembros pidan más seguido que los demás y el saldo usado se mantenga
        cerca del 1–2 % de la venta.
      </p>
    </TarjetaConPeriodo>
  )
}

function cifrasDelClub(club: ClubResumen): CifraDeTira[] {
  const deLaVenta = (monto: number) =>
    `${club.venta_total > 0 ? `${porcentajeDe(monto, club.venta_total)} %` : '—'} de la venta`
  const deOtros = porPersona(club.pedidos_no_miembros_identificados, club.clientes_no_miembros)
  return [
    {
      etiqueta: 'Miembros',
      valor: club.miembros,
      nota: `${club.nuevos} nuevos en el periodo`,
    },
    {
      etiqueta: 'Venta de miembros',
      valor: formatearMoneda(club.venta_miembros, 'lista'),
      nota: deLaVenta(club.venta_miembros),
    },
    {
      etiqueta: 'Pedidos por miembro',
      valor: porPersona(club.pedidos_miembros, club.miembros_compraron) ?? '—',
      nota: deOtros ? `vs ${deOtros} de clientes no miembros` : 'en el periodo',
    },
    {
      etiqueta: 'Costo (saldo usado)',
      valor: formatearMoneda(club.usado, 'lista'),
      nota: deLaVenta(club.usado),
    },
    {
      etiqueta: 'Cashback entregado',
      valor: formatearMoneda(club.entregado, 'lista'),
      nota: club.bonos > 0 ? `incluye ${formatearMoneda(club.bonos, 'lista')} en bonos` : 'en el periodo',
    },
    {
      etiqueta: 'Saldo pendiente',
      valor: formatearMoneda(club.saldo_pendiente, 'lista'),
      nota: `${club.clientes_con_saldo} clientes con saldo`,
    },
  ]
}

const porPersona = (pedidos: number, personas: number): string | null =>
  personas > 0 && pedidos > 0 ? (pedidos / personas).toFixed(1) : null
