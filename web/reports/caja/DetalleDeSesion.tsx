import { CircleAlert, CircleCheck } from 'lucide-react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { CerrarSinCajero } from '@/reports/caja/CerrarSinCajero.tsx'
import { horaDeCaja, importeOGuion } from '@/reports/caja/escribirCaja.ts'
import {
  type SesionDeCaja,
  sumarRetiros,
  ventaConTarjeta,
  ventaEnEfectivo,
} from '@/reports/caja/SesionDeCaja.ts'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { Importe, Importes } from '@/ui/Importes.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface DetalleDeSesionProps {
  readonly sesion: SesionDeCaja
  readonly onCerrar: () => void
  /** Gives back when the sessions have been read again. */
  readonly onCerrada: () => Promise<unknown>
}

export function DetalleDeSesion({ sesion, onCerrar, onCerrada }: DetalleDeSesionProps) {
  const { discrepancy, notes, eliminadas, retiros } = sesion
  return (
    <Dialogo
      abierto
      onCambio={(abierto) => !abierto && onCerrar()}
      titulo="Detalle de Sesión"
      descripcion={formatearFecha(sesion.opened_at, 'momento')}
    >
      <div className="grid grid-cols-1 gap-5 text-sm">
        <div>
          <p className="text-base font-semibold">{sesion.nombre}</p>
          {sesion.correo && <p className="break-words text-muted-foreground">{sesion.correo}</p>}
        </div>
        <Importes>
          <Importe nombre="Apertura" monto={horaDeCaja(sesion.opened_at)} />
          <Importe nombre="Cierre" monto={sesion.closed_at ? horaDeCaja(sesion.closed_at) : 'En curso'} />
        </Importes>
        <section className="grid gap-2">
          <h3 className="font-semibold">Resumen de Ventas</h3>
          <Importes>
            <Importe nombre="Efectivo" monto={importeOGuion(ventaEnEfectivo(sesion))} />
            <Importe nombre="Tarjeta Local" monto={importeOGuion(ventaConTarjeta(sesion))} />
            {/* No slip and no count speaks for these: whoever keeps cash calls it a transfer. */}
            {Boolean(sesion.other_total) && (
              <Importe nombre="Transferencias y apps" monto={importeOGuion(sesion.other_total)} />
            )}
          </Importes>
          {eliminadas.cuantas > 0 && (
            <p className="rounded-lg bg-warning/14 p-3 text-warning">
              Después del corte se{' '}
              {eliminadas.cuantas === 1 ? 'eliminó una venta' : `eliminaron ${eliminadas.cuantas} ventas`} por{' '}
              {formatearMoneda(eliminadas.total)}. Estas cifras la{eliminadas.cuantas === 1 ? '' : 's'} siguen
              contando.
            </p>
          )}
        </section>
        <section className="grid gap-2">
          <h3 className="font-semibold">Arqueo de Efectivo</h3>
          <Importes>
            <Importe nombre="Fondo inicial:" monto={importeOGuion(sesion.opening_balance)} />
            {retiros.length > 0 && (
              <Importe nombre="Retiros:" monto={`−${formatearMoneda(sumarRetiros(retiros))}`} />
            )}
            <Importe nombre="Efectivo esperado:" monto={importeOGuion(sesion.expected_cash)} />
            <Importe nombre="Efectivo contado:" monto={importeOGuion(sesion.actual_cash)} />
          </Importes>
          <Resultado diferencia={discrepancy} />
        </section>
        {retiros.length > 0 && (
          <section className="grid gap-2">
            <h3 className="font-semibold">Retiros</h3>
            <ul className="divide-y">
              {retiros.map(({ id, amount, reason, created_at }) => (
                <li key={id} className="flex items-baseline justify-between gap-3 py-2">
                  <span className="min-w-0">
                    <span className="block break-words">{reason || 'Sin motivo'}</span>
                    <span className="text-muted-foreground">
                      {sesion.nombre} · {horaDeCaja(created_at)}
                    </span>
                  </span>
                  <span className="whitespace-nowrap tabular-nums">{formatearMoneda(amount)}</span>
                </li>
              ))}
            </ul>
          </section>
        )}
        {sesion.sinCajero && <CerrarSinCajero sesion={sesion} onCerrada={onCerrada} />}
        {notes && (
          <section className="grid gap-2">
            <h3 className="font-semibold">Notas / Justificación</h3>
            <p
              className={unirClases(
                'rounded-lg p-3 whitespace-pre-line',
                (discrepancy ?? 0) < 0 ? 'bg-warning/14 text-warning' : 'bg-muted',
              )}
            >
              {notes}
            </p>
          </section>
        )}
      </div>
    </Dialogo>
  )
}

function Resultado({ diferencia }: { readonly diferencia: number | null }) {
  if (diferencia === null) return <p className="border-t pt-2 text-right font-semibold">-</p>
  const [texto, color, Icono] =
    diferencia === 0
      ? (['Cuadre perfecto', 'text-success', CircleCheck] as const)
      : diferencia > 0
        ? (['Sobrante', 'text-info', CircleAlert] as const)
        : (['Faltante', 'text-destructive', CircleAlert] as const)
  return (
    <p
      className={unirClases(
        'flex items-center gap-2 border-t pt-2 text-base font-semibold tabular-nums',
        color,
      )}
    >
      <Icono aria-hidden className="size-5" />
      <span className="mr-auto">{texto}</span>
      {formatearMoneda(Math.abs(diferencia))}
    </p>
  )
}
