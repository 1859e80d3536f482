/*
 * Turns the data of a branch and a month into the distribution on screen. Saved and typed settings
 * are merged, the calculation runs on them at each render, and its one result feeds the headline
 * figures, the provisions, the partners' parts and the registration, so these cannot disagree. The
 * parent owns the typed settings and the available money; the only state here is the consent to
 * distribute although something is missing.
 */
import { useState } from 'react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { textoDelCambio } from '@/finance/inversion/cambioDesdeCierre.ts'
import { AntesDeRepartir } from '@/finance/reparto/AntesDeRepartir.tsx'
import {
  type ConfiguracionReparto,
  calcularReparto,
  repartidoDeMas,
} from '@/finance/reparto/calcularReparto.ts'
import { type BaseDeReparto, comprobarReparto, type MesDeReparto } from '@/finance/reparto/leerReparto.ts'
import { nombresDeProvisiones } from '@/finance/reparto/nombresDeProvisiones.ts'
import { pendientesDelMes } from '@/finance/reparto/pendientesDelMes.ts'
import { QueSeAparta } from '@/finance/reparto/QueSeAparta.tsx'
import { RegistroDelReparto } from '@/finance/reparto/RegistroDelReparto.tsx'
import { SociosDelReparto } from '@/finance/reparto/SociosDelReparto.tsx'

interface RepartoCalculadoProps {
  readonly sucursal: string
  readonly mes: string
  readonly hoy: string
  /**
   * What does not depend on the chosen month: settings, payroll, partners and all registered
   * distributions. delMes holds the month's own results, debts and closing state.
   */
  readonly base: BaseDeReparto
  /** Settings that were typed. They count at once, so that people see what they would change. */
  readonly escrita: Partial<ConfiguracionReparto>
  readonly onEscrita: (escrita: Partial<ConfiguracionReparto>) => void
  readonly delMes: MesDeReparto
  /**
   * Null means that no amount was given, and then the result is not capped by it. A 0 is an
   * amount, and leaves nothing to distribute.
   */
  readonly saldoDisponible: number | null
}

export function RepartoCalculado({
  sucursal,
  mes,
  hoy,
  base,
  escrita,
  onEscrita,
  delMes,
  saldoDisponible,
}: RepartoCalculadoProps) {
  const esAdmin = useAuth().role === 'admin'
  // Starts unticked and goes back to that after a registration, so an annulled month has to be
  // accepted anew.
  const [deTodosModos, setDeTodosModos] = useState(false)

  const { resultados, cerrado, cambio, deudas } = delMes
  // The typed settings come second in order to win field by field: with iva_pct saved as 16 and
  // typed as 8, 8 counts, while fields nobody touched keep their saved value.
  const config = { ...base.config, ...escrita }
  const pendientes = pendientesDelMes({ ...delMes, ...resultados })
  // Debts and provisions lower the available money, but debts are not taken from the profit again.
  // With a profit of 10000, provisions of 3000, 8000 available and 1000 owed, the month leaves
  // 7000 but the money only 8000 - 3000 - 1000 = 4000; 4000 can be distributed and is marked as
  // limited.
  const reparto = calcularReparto({
    ganancia: resultados.utilidad_neta,
    venta: resultados.venta,
    nominaMensual: base.nominaMensual,
    config,
    socios: base.socios,
    saldoDisponible,
    porPagar: deudas.reduce((suma, { total }) => suma + total, 0),
  })
  // A record found here is also measured against the month's present figures. If 7000 was
  // distributed, the bonus and reserve of that day were 2000, the tax percentages were 0 and the
  // profit is now 8000, the month gives 6000 and 1000 was too much. Without a record that excess
  // is 0.
  const registrado = base.registrados.find((uno) => uno.mes === mes)

  return (
    <>
      <StatStrip
        items={[
          {
            etiqueta: 'Ganancia del mes',
            valor: formatearMoneda(reparto.ganancia),
            nota: cerrado ? 'Mes cerrado' : 'Mes sin cerrar',
            ...(reparto.ganancia < 0 && { tono: 'destructive' }),
          },
          {
            etiqueta: 'A apartar',
            valor: formatearMoneda(reparto.provisiones),
            nota: `${nombresDeProvisiones().aguinaldo}, impuestos y reserva`,
          },
          {
            etiqueta: 'Se puede repartir',
            valor: formatearMoneda(reparto.repartible),
            nota: reparto.limitadoPorSaldo && 'Limitado por el dinero disponible',
            tono: 'success',
          },
        ]}
      />
      {cambio && (
        <p className="rounded-xl border border-warning/40 bg-warning/8 px-4 py-3 text-sm text-pretty">
          {textoDelCambio(cambio)} Para que cuente, reabre el mes en Inversión y vuelve a cerrarlo.
        </p>
      )}
      <AntesDeRepartir
        mes={mes}
        deudas={deudas}
        pendientes={pendientes}
        deTodosModos={deTodosModos}
        onDeTodosModos={esAdmin && !registrado ? setDeTodosModos : null}
      />
      <div className="grid items-start gap-4 lg:grid-cols-2">
        <QueSeAparta
          sucursal={sucursal}
          config={config}
          guardada={base.config}
          hayGuardada={base.configurado}
          onCambio={(cambio) => onEscrita({ ...escrita, ...cambio })}
          reparto={reparto}
          registrados={base.registrados}
        />
        <SociosDelReparto sucursal={sucursal} socios={base.socios} reparto={reparto} />
      </div>
      <RegistroDelReparto
        sucursal={sucursal}
        mes={mes}
        hoy={hoy}
        registrado={registrado}
        deMas={
          registrado
            ? repartidoDeMas(registrado.datos, {
                ganancia: resultados.utilidad_neta,
                venta: resultados.venta,
              })
            : 0
        }
        datos={{ ...reparto, saldo_disponible: saldoDisponible, config, pendientes }}
        aceptado={pendientes.length === 0 || deTodosModos}
        comprobar={() => comprobarReparto(sucursal, mes, base, delMes)}
        onRegistrado={() => setDeTodosModos(false)}
      />
    </>
  )
}
