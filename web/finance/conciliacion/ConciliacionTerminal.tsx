/*
 * Shows what the terminals charged against what the tills recorded, for a chosen period. The
 * period gives dias, useConciliacion reads the data through leerConciliacionTerminal, and what
 * appears depends on that data: an invitation to connect, a note that nothing has been read yet,
 * or the full comparison in Conciliada. There the totals come first, then the days, the charges
 * without an account, and two lists for accounts without a charge and for tips.
 */
import { CreditCard } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'react-router'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { BarraConciliacion } from '@/finance/conciliacion/BarraConciliacion.tsx'
import { CobrosSinPedido } from '@/finance/conciliacion/CobrosSinPedido.tsx'
import {
  type ConciliacionDeTerminal,
  lectura,
  leerConciliacionTerminal,
  totalesDeTerminal,
} from '@/finance/conciliacion/ConciliacionDeTerminal.ts'
import { DiasDeTerminal } from '@/finance/conciliacion/DiasDeTerminal.tsx'
import { momentoDeCobro } from '@/finance/conciliacion/fechasDeCobros.ts'
import { ListaDeCobros } from '@/finance/conciliacion/ListaDeCobros.tsx'
import { diasDelPeriodo, type PeriodoConciliado } from '@/finance/conciliacion/periodos.ts'
import { textoSinSucursal } from '@/finance/conciliacion/textoSinSucursal.ts'
import { useConciliacion } from '@/finance/conciliacion/useConciliacion.ts'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

/** What the card terminals charged, beside what the tills recorded as paid by card. */
export default function ConciliacionTerminal() {
  const [periodo, setPeriodo] = useState<PeriodoConciliado>('mes')
  const dias = diasDelPeriodo(periodo, fechaHoyEnZona())
  // Must stay above the early return below, since React needs the same hooks in the same order on
  // each render.
  const { datos, falla, causa } = useConciliacion('terminal', dias, leerConciliacionTerminal)
  // Without anything to compare with, every card account would look like a cashier's mistake.
  if (datos && !datos.conectada && !datos.ultima_sync) {
    // Reached when the account is not connected and was never read. A disconnected account with an
    // earlier ultima_sync goes on to the comparison, so figures already read remain visible.
    return (
      <EstadoVacio
        icono={CreditCard}
        titulo="Compara tus terminales con la caja"
        texto="Si cobras con terminales de Mercado Pago, conecta tu cuenta: aquí verás cada cobro junto a su pedido, y la comisión se descuenta de tu ganancia."
      >
        <Button asChild>
          <Link to="/pos/configuracion?tab=integraciones">Ir a Integraciones</Link>
        </Button>
      </EstadoVacio>
    )
  }
  // Data with a null ultima_sync gets the explanatory paragraph instead of Conciliada, because
  // tables of zeros would look like a real result. The bar stays in place in that case, so the
  // sync the text speaks of can be started from there.
  return (
    <>
      <BarraConciliacion
        periodo={periodo}
        onPeriodo={setPeriodo}
        periodos={['mes', '1', '7', '15', '30']}
        dias={dias}
        que="cobros"
        accion="Actualizar desde Mercado Pago"
        enCurso="Bajando cobros…"
        ultima={datos?.ultima_sync ? `Última actualización: ${momentoDeCobro(datos.ultima_sync)}` : null}
      />
      {falla && (
        <p role="alert" className="text-sm text-destructive">
          {mensajeDeError(causa)}
        </p>
      )}
      {datos && datos.sin_sucursal.length > 0 && (
        <p className="rounded-xl border border-warning/40 bg-warning/8 px-4 py-3 text-sm text-pretty">
          {textoSinSucursal(datos.sin_sucursal)}{' '}
          <Link to="/pos/sucursales" className="font-medium text-enfasis underline underline-offset-4">
            Ir a Sucursales
          </Link>
        </p>
      )}
      {!datos ? (
        !falla && <Cargando />
      ) : datos.ultima_sync ? (
        <Conciliada {...datos} />
      ) : (
        <p className="py-12 text-center text-pretty text-muted-foreground">
          Todavía no se han leído los cobros de tus terminales. Se leen solos cada mañana; para verlos ya, usa
          “Actualizar desde Mercado Pago”.
        </p>
      )}
    </>
  )
}

/**
 * Expects data that has been synced at least once; the caller checks ultima_sync before rendering
 * it.
 */
function Conciliada(datos: ConciliacionDeTerminal) {
  // porRevisar leaves out the charges already reviewed, while CobrosSinPedido below receives the
  // full list. With 6 charges of which 4 are reviewed, the strip says 2 and the list holds 6.
  const { terminal, pos, propinas, comision, porRevisar, montoPorRevisar } = totalesDeTerminal(datos)
  // Positive when the terminals charged more. It compares whole periods, so days can cancel out:
  // 200 too much on one day and 200 too little on another give 0 here, and the table by day is
  // where they show.
  const diferencia = terminal - pos
  // The difference turns red in either direction once it reaches 1: 1500.40 against 1500 is
  // 'igual' and stays plain, 1500 against 1620 gives -120 and is red. What arrives is terminal
  // minus commission, so 1000 with 35 reads 965. Accounts without a charge carry no id, so paid_at
  // and pedidos are joined into one for the list; two entries equal in both would share it.
  return (
    <>
      <StatStrip
        items={[
          {
            etiqueta: 'Cobrado en terminal',
            valor: formatearMoneda(terminal),
            nota: `Te llega ${formatearMoneda(terminal - comision)} (comisión ${formatearMoneda(comision)})`,
          },
          {
            etiqueta: 'Tarjeta Local en el POS',
            valor: formatearMoneda(pos),
            nota: (
              <span className={lectura(diferencia) === 'igual' ? undefined : 'text-destructive'}>
                Diferencia {formatearMoneda(diferencia)}
              </span>
            ),
          },
          {
            etiqueta: 'Propinas cobradas en terminal',
            valor: formatearMoneda(propinas),
            nota: 'Caja no las registró en el POS',
          },
          {
            etiqueta: 'Cobros sin pedido',
            valor: porRevisar,
            tono: porRevisar > 0 ? 'destructive' : undefined,
            nota: `${formatearMoneda(montoPorRevisar)} por revisar`,
          },
        ]}
      />
      <DiasDeTerminal dias={datos.dias} />
      <CobrosSinPedido cobros={datos.sin_pedido} />
      <div className="grid grid-cols-1 items-start gap-4 lg:grid-cols-2">
        <Seccion
          titulo={'Cuentas en "Tarjeta" sin cobro en la terminal'}
          descripcion="Caja la marcó como tarjeta pero la terminal no tiene ese cobro: pudo ser efectivo, transferencia u otra terminal."
        >
          <ListaDeCobros
            vacia="Ninguna."
            cobros={datos.sin_cobro.map(({ paid_at, pedidos, monto }) => ({
              id: `${paid_at} ${pedidos}`,
              texto: `${momentoDeCobro(paid_at)} · ${pedidos}`,
              monto: formatearMoneda(monto),
            }))}
          />
        </Seccion>
        <Seccion
          titulo="Propinas cobradas en la terminal"
          descripcion="La terminal cobró más que la cuenta; la diferencia es propina que no se capturó en Caja."
        >
          <ListaDeCobros
            vacia="Ninguna."
            cobros={datos.propinas.map(({ id, fecha, cuenta, propina }) => ({
              id,
              texto: `${momentoDeCobro(fecha)} · cuenta ${formatearMoneda(cuenta)}`,
              monto: `+${formatearMoneda(propina)}`,
            }))}
          />
        </Seccion>
      </div>
    </>
  )
}
