import { useCambioDeCliente } from '@/ordering/cuenta/useCambioDeCliente.ts'
import type { Cliente } from '@/site/cliente/Cliente.ts'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { unirClases } from '@/ui/unirClases.ts'

export const FORMAS_PAGO_PREFERIDAS = [
  ['efectivo', 'Efectivo'],
  ['transferencia', 'Transferencia'],
  ['tarjeta', 'Tarjeta (terminal)'],
] as const

export function FormaPreferida({ preferida }: { readonly preferida: Cliente['preferred_payment'] }) {
  const { ocupado, cambiar } = useCambioDeCliente(useCustomer().refresh)
  return (
    <section className="sitio-tarjeta p-5 sm:p-6">
      <h2 className="sitio-h mb-4 text-xl">Forma de pago preferida</h2>
      <div className="flex flex-wrap gap-2">
        {FORMAS_PAGO_PREFERIDAS.map(([forma, nombre]) => (
          <button
            key={forma}
            type="button"
            aria-pressed={forma === preferida}
            aria-disabled={ocupado}
            onClick={() =>
              ocupado ||
              void cambiar('preferred_payment', {
                body: { payment_method: forma },
                exito: 'Forma de pago actualizada',
                alFallar: () => 'No se pudo actualizar',
              })
            }
            className={unirClases(
              'min-h-11 rounded-full border px-4.5 font-medium transition-colors aria-disabled:opacity-60',
              forma === preferida
                ? 'border-transparent bg-primary text-primary-foreground'
                : 'hover:bg-accent',
            )}
          >
            {nombre}
          </button>
        ))}
      </div>
    </section>
  )
}

export function RecibirPromociones({ acepta }: { readonly acepta: boolean }) {
  const { ocupado, cambiar } = useCambioDeCliente(useCustomer().refresh)
  return (
    <section className="sitio-tarjeta flex items-center justify-between gap-5 p-5 sm:p-6">
      <div>
        <h2 className="sitio-h text-xl">Recibir promociones</h2>
        <p className="sitio-texto mt-1 text-sm text-pretty">
          Por WhatsApp, SMS y correo. Los avisos de tus pedidos te siguen llegando.
        </p>
      </div>
      <Interruptor
        aria-label="Recibir promociones"
        valor={acepta}
        disabled={ocupado}
        onCambio={(quiere) =>
          void cambiar('promos', {
            body: { acepta: quiere },
            exito: quiere
              ? 'Listo, te avisaremos de nuestras promociones'
              : 'Listo, ya no te mandaremos promociones',
            alFallar: () => 'No se pudo guardar',
          })
        }
      />
    </section>
  )
}
