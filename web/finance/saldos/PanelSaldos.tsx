import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { diaYMes } from '@/finance/libros/fechasDeLibros.ts'
import { useLibro } from '@/finance/libros/useLibro.ts'
import { DetalleCuenta } from '@/finance/saldos/DetalleCuenta.tsx'
import { DialogoMovimiento, type MovimientoPorCapturar } from '@/finance/saldos/DialogoMovimiento.tsx'
import {
  CUENTAS,
  type Cuenta,
  leerSaldosCuentas,
  nombresDeCuenta,
  type SaldoDeCuenta,
  type SaldosCuentas,
} from '@/finance/saldos/SaldosCuentas.ts'
import { unirClases } from '@/ui/unirClases.ts'

/** What the branch has in the bank and in cash. A press on an account shows how it comes to that. */
export function PanelSaldos() {
  const { currentBranchId, loading } = useBranch()
  const { datos, falla, causa } = useLibro({ clave: ['saldos'], leer: leerSaldosCuentas })
  const [abierta, setAbierta] = useState<Cuenta | null>(null)
  const [captura, setCaptura] = useState<MovimientoPorCapturar | null>(null)

  if (!currentBranchId && !loading) return null
  return (
    <section aria-label="Saldos" className="grid grid-cols-1 gap-3 xl:contents">
      {falla ? (
        <p role="alert" className="text-sm text-destructive">
          No se pudieron calcular los saldos: {mensajeDeError(causa)}
        </p>
      ) : (
        <>
          <div className="grid grid-cols-2 gap-3 max-[17rem]:grid-cols-1">
            {CUENTAS.map((cuenta) => (
              <TarjetaSaldo
                key={cuenta}
                nombre={nombresDeCuenta[cuenta]}
                saldo={datos?.[cuenta]}
                abierta={abierta === cuenta}
                onPulsar={() => setAbierta(abierta === cuenta ? null : cuenta)}
              />
            ))}
          </div>
          <PropinasPorPagar propinas={datos && (datos.propinas ?? null)} />
          {datos && abierta && (
            <DetalleCuenta
              key={abierta}
              cuenta={abierta}
              saldo={datos[abierta]}
              movimientos={datos.movimientos}
              onCapturar={setCaptura}
            />
          )}
        </>
      )}
      {captura && currentBranchId && (
        <DialogoMovimiento sucursal={currentBranchId} inicial={captura} onCerrar={() => setCaptura(null)} />
      )}
    </section>
  )
}

interface TarjetaSaldoProps {
  readonly nombre: string
  /** Missing until it was read. */
  readonly saldo: SaldoDeCuenta | undefined
  readonly abierta: boolean
  readonly onPulsar: () => void
}

function TarjetaSaldo({ nombre, saldo, abierta, onPulsar }: TarjetaSaldoProps) {
  const conteo = saldo?.conteo
  return (
    <button
      type="button"
      aria-expanded={abierta}
      disabled={!saldo}
      onClick={onPulsar}
      className="grid content-start rounded-xl border bg-card px-3 py-3 text-left hover:bg-accent aria-expanded:border-foreground sm:px-4"
    >
      <span className="flex items-center justify-between gap-2 text-sm text-muted-foreground">
        {nombre}
        <ChevronDown
          aria-hidden
          className={unirClases('size-5 shrink-0 transition-transform', abierta && 'rotate-180')}
        />
      </span>
      <span
        className={unirClases(
          'font-bold tabular-nums max-sm:text-lg/8 sm:text-2xl',
          saldo && !conteo && 'text-base/8 font-semibold sm:text-lg/8',
          conteo && saldo.saldo < 0 && 'text-destructive',
        )}
      >
        {!saldo ? '—' : conteo ? formatearMoneda(saldo.saldo, 'libros') : 'Sin saldo inicial'}
      </span>
      <span className="min-h-4 text-xs text-muted-foreground">
        {saldo &&
          (conteo ? `Desde el conteo del ${diaYMes(conteo.fecha)}` : 'Captura el saldo real para empezar')}
      </span>
    </button>
  )
}

/** Undefined until they were read. */
function PropinasPorPagar({ propinas }: { readonly propinas: SaldosCuentas['propinas'] | null }) {
  const { cobradas = 0, pagadas = 0, desde = '' } = propinas ?? {}
  const { hueco, medir } = useLugarGuardado(
    'propinas-por-pagar',
    propinas === undefined ? undefined : cobradas - pagadas > 0.01,
  )
  if (cobradas - pagadas <= 0.01) return hueco
  return (
    <p ref={medir} className="text-sm text-pretty text-muted-foreground">
      Propinas de terminal por pagar:{' '}
      <strong className="text-foreground">{formatearMoneda(cobradas - pagadas, 'libros')}</strong> (cobradas{' '}
      {formatearMoneda(cobradas, 'libros')}, pagadas {formatearMoneda(pagadas, 'libros')} desde el{' '}
      {diaYMes(desde.slice(0, 10))}
      ).
    </p>
  )
}
