import { useState } from 'react'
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
import { useConciliacion } from '@/finance/conciliacion/useConciliacion.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

/** What the card terminals charged, beside what the tills recorded as paid by card. */
export default function ConciliacionTerminal() {
  const [periodo, setPeriodo] = useState<PeriodoConciliado>('mes')
  const dias = diasDelPeriodo(periodo, fechaHoyEnZona())
  const { datos, falla, causa } = useConciliacion('terminal', dias, leerConciliacionTerminal)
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
      {datos ? <Conciliada {...datos} /> : !falla && <Cargando />}
    </>
  )
}

function Conciliada(datos: ConciliacionDeTerminal) {
  const { terminal, pos, propinas, comision, porRevisar, montoPorRevisar } = totalesDeTerminal(datos)
  const diferencia = terminal - pos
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
