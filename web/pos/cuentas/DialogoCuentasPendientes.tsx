/*
 * Lists the open accounts in a dialog, sorted into the kinds of `filtrosCuenta`, where one account
 * may count under more than one. The chosen kind is kept as state, while groups, counts and the
 * total are worked out from `pendingAccounts` on each render. The heading and the buttons count
 * the current accounts, but the cards come from `useEnSuLugar`, whose rows may be marked as no
 * longer there; those are faded and cannot be used. Choosing a card hands its account to the
 * caller and closes the dialog.
 */
import { ReceiptText } from 'lucide-react'
import { useState } from 'react'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { porCobrar } from '@/pos/cuentas/agruparCuentas.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { FichaCuentaPendiente } from '@/pos/cuentas/FichaCuentaPendiente.tsx'
import { type FiltroCuenta, filtrosCuenta } from '@/pos/cuentas/filtrosCuenta.ts'
import { AsignarRepartidor } from '@/pos/reparto/AsignarRepartidor.tsx'
import { EntregasCobradas } from '@/pos/reparto/EntregasCobradas.tsx'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { unaParada } from '@/ui/unaParada.ts'
import { useEnSuLugar } from '@/ui/useEnSuLugar.ts'

interface DialogoCuentasPendientesProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  readonly onSelectAccount: (cuenta: CuentaAbierta) => void
  readonly pendingAccounts: readonly CuentaAbierta[]
  readonly onDriverAssigned: () => void
}

/** All open accounts by kind, to charge one or to send a delivery on its way. */
export function DialogoCuentasPendientes({ abierto, ...resto }: DialogoCuentasPendientesProps) {
  // The content is mounted only while the dialog is open, so its state is dropped on closing and
  // each opening begins at 'all'.
  return abierto && <ViendoCuentas {...resto} />
}

function ViendoCuentas({
  onCerrar,
  onSelectAccount,
  pendingAccounts,
  onDriverAssigned,
}: Omit<DialogoCuentasPendientesProps, 'abierto'>) {
  // One moment for all cards, so that ages shown side by side are measured alike.
  const ahora = useAhora(30_000)
  const [filtro, setFiltro] = useState<FiltroCuenta>('all')
  // Accounts are told apart by `key`, since `agruparCuentas` builds new objects each time and a
  // comparison by reference would not hold.
  const enSuLugar = useEnSuLugar(pendingAccounts, ({ key }) => key)
  // Each group is filled, not just the chosen one, because every button shows its count. A
  // delivery ordered on the site is in two of them, so the counts of the kinds can exceed that of
  // 'all'.
  const grupos = filtrosCuenta.map((grupo) => ({ ...grupo, cuentas: pendingAccounts.filter(grupo.incluye) }))
  const { cuentas = [], etiqueta = '', incluye } = grupos.find(({ valor }) => valor === filtro) ?? {}
  // The filter comes after the hook, which sees the whole list; otherwise a change of kind would
  // look like accounts that have gone.
  const mostradas = enSuLugar.filter(({ fila }) => incluye?.(fila))
  // What was paid online adds 0 but is still counted: one account owing 200 and one paid online
  // give 2 accounts and a total of 200.
  const total = cuentas.reduce((suma, cuenta) => suma + porCobrar(cuenta), 0)

  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo="Cuentas Pendientes"
      descripcion={
        <span className="flex flex-wrap items-center gap-x-3 gap-y-1 tabular-nums">
          <Insignia>{cuantos(cuentas.length, 'cuenta')}</Insignia>
          {cuentas.length > 0 && (
            <span>
              Total pendiente: <strong className="text-foreground">{formatearMoneda(total)}</strong>
            </span>
          )}
        </span>
      }
      ancho="grande"
      quieto
    >
      <fieldset
        ref={mostrarQueSigue}
        aria-label="Tipo de cuenta"
        className="-mx-5 mb-4 flex gap-2 overflow-x-auto px-5 py-0.5 [scrollbar-width:none] sm:-mx-6 sm:px-6"
      >
        {grupos.map((grupo) => (
          <Button
            key={grupo.valor}
            variant={grupo.valor === filtro ? 'default' : 'outline'}
            aria-pressed={grupo.valor === filtro}
            onClick={() => setFiltro(grupo.valor)}
          >
            {grupo.etiqueta}
            {grupo.cuentas.length > 0 && <span className="tabular-nums">{grupo.cuentas.length}</span>}
          </Button>
        ))}
      </fieldset>
      {mostradas.length === 0 ? (
        <EstadoVacio
          icono={ReceiptText}
          titulo="Sin cuentas pendientes"
          texto={
            filtro === 'all'
              ? 'Las cuentas activas aparecerán aquí'
              : `No hay cuentas en la categoría "${etiqueta}"`
          }
        />
      ) : (
        <ul ref={unaParada} className="grid gap-2 md:grid-cols-2">
          {mostradas.map(({ fila: cuenta, sigue }) => (
            <li key={cuenta.key} inert={!sigue} className={sigue ? undefined : 'opacity-40'}>
              <FichaCuentaPendiente
                cuenta={cuenta}
                ahora={ahora}
                onElegir={() => {
                  // The caller gets the account first and the request to close second.
                  onSelectAccount(cuenta)
                  onCerrar()
                }}
              >
                {cuenta.orderType === 'delivery' && !cuenta.entregado && !cuenta.offline && (
                  <AsignarRepartidor
                    orderId={cuenta.orderId}
                    currentDriverId={cuenta.driverId}
                    onDriverAssigned={onDriverAssigned}
                  />
                )}
              </FichaCuentaPendiente>
            </li>
          ))}
        </ul>
      )}
      {(filtro === 'all' || filtro === 'delivery') && <EntregasCobradas />}
    </Dialogo>
  )
}
