import { TriangleAlert } from 'lucide-react'
import { Link } from 'react-router'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { ANCLA_CARRITO } from '@/site/carrito/anclaCarrito.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface AvisoProps {
  readonly formulario: FormularioCheckout
}

/** Tells the restaurant's people, and those of others, how their order counts. */
export function AvisoDePersonal({ formulario: { quien } }: AvisoProps) {
  if (quien !== 'personal' && quien !== 'personal_otra') return null
  return (
    <p className="flex gap-2.5 rounded-xl bg-warning/12 p-4 text-sm text-pretty">
      <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0 text-warning" />
      <span>
        {quien === 'personal' ? (
          <>
            Entraste con tu cuenta de personal. Puedes probar tu tienda: el pedido se hace como invitado (con
            nombre y WhatsApp) y llega a cocina marcado como <strong>pedido de prueba</strong>.
          </>
        ) : (
          'Tu sesión es de personal de otro restaurante. Este pedido se hace como invitado, con nombre y WhatsApp.'
        )}{' '}
        Para pedir como cliente, cierra sesión o entra con una cuenta de cliente.
      </span>
    </p>
  )
}

export function EstadoDeApertura({ formulario: { ajustes, horario, sucursales } }: AvisoProps) {
  // Its place is kept: what is pressed below may not move away from the finger.
  if (sucursales.estado === 'cargando') return <p className="h-5" />
  if (!ajustes) return <AvisoDeLectura falla={sucursales.estado === 'fallida'} />
  const { open, label } = horario
  const conHorario = label.startsWith('Horario')
  return (
    <p className="flex flex-wrap items-center gap-x-2 text-sm">
      <span aria-hidden className={unirClases('size-2.5 rounded-full', open ? 'bg-success' : 'bg-warning')} />
      <span className="font-medium">
        {open ? 'Abierto ahora' : conHorario ? 'Cerrado en este momento' : label}
      </span>
      {conHorario && <span className="text-muted-foreground">· {label}</span>}
    </p>
  )
}

export function ProblemaDePrecio({ formulario: { problema } }: AvisoProps) {
  if (!problema) return null
  return (
    <p
      role="alert"
      className="flex gap-2.5 rounded-xl border border-destructive/50 p-4 text-sm text-destructive"
    >
      <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
      <span>
        {problema.replace(/\.$/, '')}.{' '}
        <Link to={`/menu${ANCLA_CARRITO}`} className="font-medium underline underline-offset-4">
          Revisa tu carrito en el menú
        </Link>
      </span>
    </p>
  )
}
