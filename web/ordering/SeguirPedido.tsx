import { House } from 'lucide-react'
import { Link, useParams } from 'react-router'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { MapaEntrega } from '@/ordering/seguimiento/MapaEntrega.tsx'

/** Where somebody watches the driver bring his food. */
export default function SeguirPedido() {
  useTitulo('Tu pedido')
  const { token } = useParams()
  if (!token) return <p className="p-6 text-center">Link de rastreo inválido.</p>
  return (
    <main className="relative h-dvh overflow-hidden">
      <MapaEntrega token={token} />
      <Link
        to="/"
        aria-label="Inicio"
        className="absolute bottom-[calc(1rem+env(safe-area-inset-bottom))] left-4 z-10 grid size-13 place-items-center rounded-full border bg-card shadow-lg"
      >
        <House aria-hidden className="size-6" />
      </Link>
    </main>
  )
}
