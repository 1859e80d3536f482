import { Armchair, Map as Mapa, Plus, ShoppingBag } from 'lucide-react'
import { memo, type ReactNode, useState } from 'react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { MobileLayout } from '@/core/marco/MobileLayout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { SucursalDeLaPantalla } from '@/core/marco/SucursalDeLaPantalla.tsx'
import { PARA_LLEVAR } from '@/core/pedidos/tiposDePedido.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { RequiereInternet } from '@/pos/caja/RequiereInternet.tsx'
import { pedidosAbiertosDeMesa } from '@/pos/cuentaDigital/cuentaDigital.ts'
import { IndicadorSincronizacion } from '@/pos/sincronizacion/IndicadorSincronizacion.tsx'
import { CroquisMesas } from '@/service/croquis/CroquisMesas.tsx'
import { EditorCroquis } from '@/service/croquis/EditorCroquis.tsx'
import { SelectorVistaMesas } from '@/service/croquis/SelectorVistaMesas.tsx'
import { useVistaMesas } from '@/service/croquis/useVistaMesas.ts'
import { DialogosDeMesa, type PorHacerConMesa } from '@/service/mesas/DialogosDeMesa.tsx'
import { eliminarMesa } from '@/service/mesas/eliminarMesa.ts'
import { estadoDeMesa } from '@/service/mesas/estadoDeMesa.ts'
import { ListaParaLlevar } from '@/service/mesas/ListaParaLlevar.tsx'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { RejillaMesas } from '@/service/mesas/RejillaMesas.tsx'
import type { Sala } from '@/service/mesas/useSala.ts'
import { Button } from '@/ui/Button.tsx'
import { useMovil } from '@/ui/useMovil.ts'

/** For which table (null: for an order that leaves the restaurant), and for which of the open orders. */
export interface ComandaPedida {
  readonly mesa: Mesa | null
  readonly pedidos: readonly string[]
}

interface SalonProps extends Omit<Sala, 'cola' | 'recargar'> {
  /** What this device has still to send, and what of it was refused. */
  readonly pendientes: number
  readonly porResolver: number
  readonly onSincronizacion: (abierta: true) => void
  readonly onComanda: (comanda: ComandaPedida) => void
  readonly onCuenta: (mesa: Mesa) => void
  /** To be called after a change: the feed that would tell of it may be silent. */
  readonly onCambio: () => void
}

/** The page of the tables. It does not change while somebody orders on top of it, and so is not drawn anew for that. */
export const Salon = memo(function Salon({
  mesas,
  pedidos,
  terminados,
  cargando,
  pendientes,
  porResolver,
  onSincronizacion,
  onComanda,
  onCuenta,
  onCambio,
}: SalonProps) {
  const { role } = useAuth()
  const { enLinea } = useConexion()
  const movil = useMovil()
  const [vista, setVista] = useVistaMesas()
  const [enEditor, setEnEditor] = useState(false)
  const [porHacer, setPorHacer] = useState<PorHacerConMesa | null>(null)

  const esAdmin = role === 'admin'
  const enCroquis = !esAdmin && vista === 'floorplan'
  const deMesa = (id: string) => pedidosAbiertosDeMesa(pedidos, id)
  const abrirMesa = (mesa: Mesa) => onComanda({ mesa, pedidos: deMesa(mesa.id).map(({ id }) => id) })
  const abrirParaLlevar = () => onComanda({ mesa: null, pedidos: [] })

  if (esAdmin && enEditor) {
    return (
      <Layout>
        <EditorCroquis
          onCerrar={() => {
            setEnEditor(false)
            onCambio()
          }}
        />
      </Layout>
    )
  }

  const controles = (
    <>
      {!esAdmin && <SelectorVistaMesas value={vista} onChange={setVista} />}
      {esAdmin && !movil && (
        <>
          <RequiereInternet activo={!enLinea}>
            <Button variant="outline" disabled={!enLinea} onClick={() => setEnEditor(true)}>
              <Mapa aria-hidden />
              Croquis
            </Button>
          </RequiereInternet>
          <RequiereInternet activo={!enLinea}>
            <Button variant="outline" disabled={!enLinea} onClick={() => setPorHacer({ tipo: 'agregar' })}>
              <Plus aria-hidden />
              Agregar Mesa
            </Button>
          </RequiereInternet>
        </>
      )}
      {!enCroquis && (
        <Button onClick={abrirParaLlevar}>
          <ShoppingBag aria-hidden />
          {PARA_LLEVAR}
        </Button>
      )}
    </>
  )

  const porSubir = pendientes + porResolver > 0 && (
    <IndicadorSincronizacion
      pendientes={pendientes}
      porResolver={porResolver}
      enLinea={enLinea}
      onClick={() => onSincronizacion(true)}
    />
  )

  const paraLlevar = (
    <ListaParaLlevar
      pedidos={pedidos}
      terminados={terminados}
      conTotal={!enCroquis}
      onAbrir={({ id }) => {
        console.info('[Mesas] open existing takeaway', id)
        onComanda({ mesa: null, pedidos: [id] })
      }}
    />
  )

  return (
    <>
      <Marco compacto={role === 'mesero' || movil} porSubir={porSubir} controles={controles}>
        <div className="grid gap-6">
          {enCroquis ? (
            <CroquisMesas
              mesas={mesas}
              activeOrders={pedidos}
              cargando={cargando}
              mesaLista={(id) => estadoDeMesa(deMesa(id), terminados) === 'lista'}
              onSelectTable={abrirMesa}
              onTakeaway={abrirParaLlevar}
            >
              {paraLlevar}
            </CroquisMesas>
          ) : (
            <RejillaMesas
              mesas={mesas}
              pedidos={pedidos}
              terminados={terminados}
              cargando={cargando}
              onAbrir={abrirMesa}
              onAccion={(mesa, accion) => {
                if (accion === 'mostrarCuenta') onCuenta(mesa)
                else if (accion === 'eliminar') void eliminarMesa(mesa, pedidos).then(onCambio)
                else setPorHacer({ tipo: accion, mesa })
              }}
            />
          )}
          {/* Before the tables are there it would stand in their place, and move away as they come. */}
          {!enCroquis && !cargando && paraLlevar}
        </div>
      </Marco>
      {porHacer && (
        <DialogosDeMesa
          porHacer={porHacer}
          mesas={mesas}
          pedidos={pedidos}
          onCambio={onCambio}
          onCerrar={() => setPorHacer(null)}
        />
      )}
    </>
  )
})

interface MarcoProps {
  readonly compacto: boolean
  readonly porSubir: ReactNode
  readonly controles: ReactNode
  readonly children: ReactNode
}

/** The frame of the page: the compact one for waiters, who work on what they carry with them, whatever its size. */
function Marco({ compacto, porSubir, controles, children }: MarcoProps) {
  if (!compacto) {
    return (
      <Layout>
        <PageHeader titulo="Mesas" icono={Armchair}>
          {porSubir}
          {controles}
        </PageHeader>
        {children}
      </Layout>
    )
  }
  return (
    // `porSubir` stands in the header and not among the controls: as it comes and goes, the tables would move under the
    // waiter's thumb.
    <MobileLayout title="Mesas" acciones={porSubir}>
      <SucursalDeLaPantalla />
      <div className="mb-4 flex flex-wrap items-center justify-end gap-2">{controles}</div>
      {children}
    </MobileLayout>
  )
}
