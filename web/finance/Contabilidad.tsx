/*
 * Lays out the accounting screen, with balances, a row of tabs and a panel of lazily loaded books
 * for each tab. The open tab comes from `useTabParam` and the view within the expenses from the
 * query parameter `vista`, so this component keeps no state of its own. Each book is wrapped in
 * `Panel`, which adds the month's figures where asked and shows a skeleton until the branch and
 * the book's code are there. The books get no branch as a prop.
 */
import { Calculator } from 'lucide-react'
import { type ComponentProps, type ReactNode, Suspense } from 'react'
import { useSearchParams } from 'react-router'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'
import { cargaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { CifrasDelMes } from '@/finance/libros/CifrasDelMes.tsx'
import { FranjaClubContable } from '@/finance/saldos/FranjaClubContable.tsx'
import { PanelSaldos } from '@/finance/saldos/PanelSaldos.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * Each `import()` lets a book be loaded apart from this screen. The `Suspense` that covers the
 * wait is in `Panel`, so a book placed outside one would need a boundary of its own.
 */
const EstadoResultados = cargaPerezosa(() => import('@/finance/resultados/EstadoResultados.tsx'))
const ListaNominas = cargaPerezosa(() => import('@/finance/recurrentes/ListaNominas.tsx'))
const ListaGastosFijos = cargaPerezosa(() => import('@/finance/recurrentes/ListaGastosFijos.tsx'))
const PagosReales = cargaPerezosa(() => import('@/finance/recurrentes/PagosReales.tsx'))
const GastosVariables = cargaPerezosa(() => import('@/finance/gastos/GastosVariables.tsx'))
const ConciliacionTarjeta = cargaPerezosa(() => import('@/finance/conciliacion/ConciliacionTarjeta.tsx'))
const IngresosAdicionales = cargaPerezosa(() => import('@/finance/ingresos/IngresosAdicionales.tsx'))
const ConciliacionTerminal = cargaPerezosa(() => import('@/finance/conciliacion/ConciliacionTerminal.tsx'))
const RepartoMes = cargaPerezosa(() => import('@/finance/reparto/RepartoMes.tsx'))
const AdminInversion = cargaPerezosa(() => import('@/finance/inversion/AdminInversion.tsx'))

/** The books of the branch. */
export default function Contabilidad() {
  // This name has to match the `value` of a `Pestana` and of its `Panel` below, as does each other
  // tab's.
  const [tab, fijarTab] = useTabParam('resultados')
  const [vista, fijarVista] = useVistaDeGastos()
  // Below the `lg` width, balances and club strip show beside the results alone. They are hidden
  // by a class and not taken out of the tree, so they stay mounted when the tab changes.
  const soloConLugar = tab !== 'resultados' && 'max-lg:hidden'

  // Below `lg` the wrapper is `contents`, so its two children become items of the flex column
  // themselves and are sorted by `order`: balances 1, open panel 2, club strip 3, behind the tab
  // list, which is given no order here. From `lg` on the wrapper is a single grid, which stands
  // before the tabs as it does in the markup.
  return (
    <Layout>
      <PageHeader titulo="Contabilidad" icono={Calculator} />
      <Pestanas value={tab} onValueChange={fijarTab} className="flex flex-col">
        {/* What the branch has stands above all its books. A phone has room for it beside the results alone, and below the tabs:
            they must stay where they are. */}
        <div className="max-lg:contents lg:mb-4 lg:grid lg:items-start lg:gap-3 xl:has-[>:nth-child(2):not(:empty)]:grid-cols-[5fr_6fr]">
          <div className={unirClases('order-1 max-lg:pt-5 xl:contents', soloConLugar)}>
            <PanelSaldos />
          </div>
          <div
            className={unirClases(
              'order-3 empty:hidden max-lg:pt-4 xl:col-start-2 xl:row-span-2 xl:row-start-1',
              soloConLugar,
            )}
          >
            <FranjaClubContable />
          </div>
        </div>
        <ListaPestanas>
          <Pestana value="resultados">Resultados</Pestana>
          <Pestana value="payroll">Nóminas</Pestana>
          <Pestana value="fixed">Gastos Fijos</Pestana>
          <Pestana value="expenses">Gastos</Pestana>
          <Pestana value="income">Ingresos</Pestana>
          <Pestana value="terminal">Terminal</Pestana>
          <Pestana value="reparto">Reparto</Pestana>
          <Pestana value="inversion">Inversión</Pestana>
        </ListaPestanas>
        <Panel value="resultados">
          <EstadoResultados />
        </Panel>
        <Panel value="payroll" cifras="recurrentes">
          <ListaNominas />
          <PagosReales variante="nomina" />
        </Panel>
        <Panel value="fixed" cifras="recurrentes">
          <ListaGastosFijos />
          <PagosReales variante="fijos" />
        </Panel>
        <Panel value="expenses" cifras={vista === 'registrados' ? 'registros' : undefined}>
          <Pestanas value={vista} onValueChange={fijarVista}>
            <ListaPestanas interior>
              <Pestana value="registrados">Gastos registrados</Pestana>
              <Pestana value="tarjeta">Tarjeta Mercado Pago</Pestana>
            </ListaPestanas>
            <Panel value="registrados">
              <GastosVariables />
            </Panel>
            <Panel value="tarjeta">
              <ConciliacionTarjeta />
            </Panel>
          </Pestanas>
        </Panel>
        <Panel value="income" cifras="registros">
          <IngresosAdicionales />
        </Panel>
        <Panel value="terminal">
          <ConciliacionTerminal />
        </Panel>
        <Panel value="reparto">
          <RepartoMes />
        </Panel>
        <Panel value="inversion">
          <AdminInversion />
        </Panel>
      </Pestanas>
    </Layout>
  )
}

interface PanelProps {
  readonly value: string
  /**
   * Taken from the prop of `CifrasDelMes` itself, so that the two cannot drift apart. Left out,
   * the panel has no figures, as with the results or the card view of the expenses.
   */
  readonly cifras?: ComponentProps<typeof CifrasDelMes>['de']
  readonly children: ReactNode
}

/**
 * Serves the outer tabs and the two views within the expenses; the inner panels pass no `cifras`,
 * since the outer one already shows them. While the branch is loading the children are not
 * rendered at all, so no book mounts before it is known. The figures stand outside that condition.
 */
function Panel({ value, cifras, children }: PanelProps) {
  const { loading } = useBranch()
  return (
    <PanelPestana value={value} className="order-2 grid grid-cols-1 gap-4">
      {cifras && <CifrasDelMes de={cifras} />}
      {/* Books whose branch is not known yet are not empty. */}
      <Suspense fallback={<EsqueletoLista />}>{loading ? <EsqueletoLista /> : children}</Suspense>
    </PanelPestana>
  )
}

/** Which expenses the tab shows: those that people wrote down, or the charges of the restaurant's own card. */
function useVistaDeGastos(): [vista: string, fijarVista: (vista: string) => void] {
  const [parametros, fijarParametros] = useSearchParams()

  // Works on a copy, so that the other parameters of the address survive. The history entry is
  // replaced, so going back does not step through the views that were switched.
  function fijarVista(vista: string) {
    const nuevos = new URLSearchParams(parametros)
    // Only the card view is written down. The usual view removes the parameter, and so has one
    // address instead of two.
    if (vista === 'tarjeta') nuevos.set('vista', vista)
    else nuevos.delete('vista')
    fijarParametros(nuevos, { replace: true })
  }

  // A missing or unknown value reads as `registrados`, so the result matches one of the two inner
  // tabs whatever the address says.
  return [parametros.get('vista') === 'tarjeta' ? 'tarjeta' : 'registrados', fijarVista]
}
