/*
 * Lets people choose a month and say how much money there is, then loads what the distribution
 * needs and hands it to RepartoCalculado. Two reads run side by side, one for the branch and one
 * for the month, and the result appears once both have data. The typed money and settings are held
 * here, above the part that is rebuilt for each month, so they survive a change of month.
 */
import { useState } from 'react'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { nombreDeMes, ultimosMeses } from '@/core/fechas/meses.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { finDeMes } from '@/finance/libros/fechasDeLibros.ts'
import { SinSucursal } from '@/finance/libros/SinSucursal.tsx'
import { useLibro } from '@/finance/libros/useLibro.ts'
import type { ConfiguracionReparto } from '@/finance/reparto/calcularReparto.ts'
import { leerBaseDeReparto, leerMesDeReparto } from '@/finance/reparto/leerReparto.ts'
import { RepartoCalculado } from '@/finance/reparto/RepartoCalculado.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { esImporte, leerImporte } from '@/ui/importe.ts'
import { Selector } from '@/ui/Selector.tsx'

/** How much of a month's profit the partners can take out, and what each of them gets. */
export default function RepartoMes() {
  const { currentBranchId } = useBranch()
  const hoy = fechaHoyEnZona()
  // Each month is named by its first day, such as 2027-01-01, the form in which registered
  // distributions are compared with it.
  const meses = ultimosMeses(6, fechaDeTexto(hoy)).map((mes) => `${mes}-01`)
  // Opens on the current month only on its last day, the first on which it can be registered;
  // otherwise on the one before. On 2027-01-31 that is January, on 2027-01-30 December. This runs
  // once, so later renders leave the person's choice alone. The empty defaults only satisfy the
  // type of the array.
  const [mes, setMes] = useState(() => {
    const [actual = '', anterior = ''] = meses
    return finDeMes(actual) === hoy ? actual : anterior
  })
  const [dinero, setDinero] = useState('')
  // Holds just the fields that were typed; an empty object means that the saved settings apply
  // unchanged.
  const [escrita, setEscrita] = useState<Partial<ConfiguracionReparto>>({})
  const base = useLibro({ clave: ['reparto'], leer: leerBaseDeReparto })
  // The month is part of the key, so that each month's data is kept apart and choosing another one
  // reads its own.
  const delMes = useLibro({ clave: ['reparto', mes], leer: (sucursal) => leerMesDeReparto(sucursal, mes) })

  // Stands after all the hooks, because React needs them called in the same order at every render.
  if (!currentBranchId) return <SinSucursal />
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="flex flex-wrap items-start gap-4">
        <Campo etiqueta="Mes" className="w-48 max-sm:flex-1">
          <Selector
            valor={mes}
            onCambio={setMes}
            opciones={meses.map((valor) => ({ valor, etiqueta: nombreDeMes(valor) }))}
          />
        </Campo>
        <Campo
          etiqueta="Dinero disponible hoy (opcional)"
          // The bank holds it still, and partners would take out the staff's bonus and the taxes.
          ayuda={
            base.datos?.registrados.some((uno) => uno.mes !== mes) &&
            'Sin lo que apartaste o repartiste en otros meses y aún no pagas.'
          }
          className="w-64 max-sm:w-full"
        >
          <EntradaDinero
            valor={dinero}
            onCambio={setDinero}
            placeholder="Banco + caja"
            className="placeholder:text-sm placeholder:font-normal"
          />
        </Campo>
      </div>
      {base.datos && delMes.datos ? (
        <RepartoCalculado
          // Another month has other things missing: whoever accepted those of one has not seen them.
          key={mes}
          sucursal={currentBranchId}
          mes={mes}
          hoy={hoy}
          base={base.datos}
          escrita={escrita}
          onEscrita={setEscrita}
          delMes={delMes.datos}
          saldoDisponible={esImporte(dinero, { deLibros: true }) ? leerImporte(dinero) : null}
        />
      ) : base.falla || delMes.falla ? (
        <p role="alert" className="text-destructive">
          No se pudieron cargar los datos del mes.
        </p>
      ) : (
        <Cargando>Calculando…</Cargando>
      )}
    </div>
  )
}
