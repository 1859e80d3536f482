/*
 * Invites the customer to the loyalty club and joins them on a click. The request goes out first,
 * then the customer is loaded again, and a notice reports the outcome.
 */
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { useTarea } from '@/ui/useTarea.ts'

/** For customers who are no members yet; `ganancia` is what this order would bring them. */
export function InvitacionAlClub({ ganancia }: { readonly ganancia: number }) {
  const { refresh } = useCustomer()

  // `uniendo` disables the button and turns its label into '…' while the task runs, which keeps a
  // second click from sending the request again.
  const [uniendo, unirme] = useTarea(async () => {
    try {
      await llamarApiCliente('club_unirme', { method: 'POST', body: {} })
      // Awaited before the success notice, so the notice comes only after the refresh has finished
      // too.
      await refresh()
      avisar.exito(`¡Ya eres parte de ${nombreClubLealtad()}!`)
    } catch (causa) {
      // Covers both awaited calls; the second argument is the fallback text.
      avisar.error(mensajeDeError(causa, 'No se pudo completar'))
    }
  })

  return (
    <div className="flex items-center justify-between gap-3 rounded-xl bg-muted p-3.5 text-sm">
      <p className="text-pretty">
        Únete gratis a <strong>{nombreClubLealtad()}</strong> y gana{' '}
        {ganancia > 0 ? (
          <>
            <strong>{formatearMoneda(ganancia)}</strong> con este pedido
          </>
        ) : (
          'en tus próximos pedidos'
        )}
        .
      </p>
      <Button variant="outline" disabled={uniendo} onClick={unirme}>
        {uniendo ? '…' : 'Unirme'}
      </Button>
    </div>
  )
}
