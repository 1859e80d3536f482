import { useQuery } from '@tanstack/react-query'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'

/** For whoever changes orders: the kitchen's screens change with them, but not the paper that a cook goes by. */
export function AvisoEnPapel({ pedidos }: { readonly pedidos: readonly string[] }) {
  const { data: enPapel } = useQuery({
    queryKey: ['comanda-en-papel', pedidos],
    queryFn: async () => (await rpcSeguro('comanda_en_papel', { p_pedidos: [...pedidos] })).data === true,
    enabled: pedidos.length > 0,
    // A moment ago the ticket may still have been in line for its printer.
    gcTime: 0,
  })
  return (
    <div role="status" className="contents">
      {enPapel && (
        <p className="rounded-xl border border-warning/50 bg-warning/10 px-4 py-3 text-sm font-semibold">
          La comanda ya está impresa: avisa a cocina.
        </p>
      )}
    </div>
  )
}
