/*
 * Reads the club's summary for the current month and shows the balance customers can still spend,
 * with what was given, used and expired beside it. Until there is something to show, it returns
 * the `hueco` of `useLugarGuardado` in place of the card.
 */
import { useLectura } from '@/core/backend/useLectura.ts'
import { formatearNumero } from '@/core/cantidades/formatearNumero.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { ETIQUETA_SALDO_LEALTAD } from '@/core/dinero/saldoLealtad.ts'
import { nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { leerClubResumen } from '@/finance/saldos/ClubResumen.ts'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/** What the loyalty club owes the customers. Restaurants without a club don't see it. */
export function FranjaClubContable() {
  const { currentBranchId, loading } = useBranch()
  const hoy = fechaHoyEnZona()
  // The day is part of the key, so after midnight the next render asks for new figures instead of
  // using yesterday's.
  const { datos: club } = useLectura({
    clave: ['club_resumen', currentBranchId, hoy],
    // From the first of the month up to today: on 2026-02-17 it asks for 2026-02-01 to 2026-02-17.
    leer: () => leerClubResumen(`${hoy.slice(0, 7)}-01`, hoy, currentBranchId),
    // Until the branch is known it would be read for the whole restaurant, and then once more.
    activa: !loading,
    recordada: true,
  })
  // A club that was switched off is still shown while it has members or a balance other than zero,
  // since that debt remains. Before the data arrive `club` is undefined, and so is `hay`.
  const hay = club && (club.activo || club.saldo_pendiente !== 0 || club.miembros !== 0)
  // Called before the early return, as hooks must be; `medir` goes on the card as its ref.
  const { hueco, medir } = useLugarGuardado('club-contable', hay)
  if (!hay) return hueco

  // The first three are sums of the month; members are a count and so formatted without currency.
  const cifras = [
    ['Entregado este mes', formatearMoneda(club.entregado, 'lista')],
    ['Usado este mes', formatearMoneda(club.usado, 'lista')],
    ['Vencido este mes', formatearMoneda(club.vencido, 'lista')],
    ['Miembros', formatearNumero(club.miembros)],
  ]
  return (
    <Tarjeta ref={medir} className="grid gap-2 px-4 py-3">
      <div className="flex flex-wrap items-end justify-between gap-x-8 gap-y-3">
        <div>
          <h2 className="font-sans text-sm text-muted-foreground">
            {nombreClubLealtad()} · saldo que se debe a clientes
          </h2>
          <p className="text-2xl font-bold tabular-nums">{formatearMoneda(club.saldo_pendiente, 'lista')}</p>
        </div>
        <dl className="grid grid-cols-2 gap-x-8 gap-y-2 sm:flex">
          {cifras.map(([nombre, cifra]) => (
            <div key={nombre}>
              <dt className="text-xs text-muted-foreground">{nombre}</dt>
              <dd className="font-semibold tabular-nums">{cifra}</dd>
            </div>
          ))}
        </dl>
      </div>
      <p className="text-xs text-pretty text-muted-foreground">
        Lo usado ya está restado en las ventas como descuento "{ETIQUETA_SALDO_LEALTAD}".
      </p>
    </Tarjeta>
  )
}
