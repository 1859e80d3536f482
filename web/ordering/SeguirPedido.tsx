import { House } from 'lucide-react'
import { Link, useParams } from 'react-router'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { LigaInvalida } from '@/ordering/seguimiento/LigaInvalida.tsx'
import { MapaEntrega } from '@/ordering/seguimiento/MapaEntrega.tsx'
import { useTemaDelSitio } from '@/site/useTemaDelSitio.ts'
import { PaginaCargando } from '@/ui/Cargando.tsx'

/** Where somebody watches the driver bring his food. */
export default function SeguirPedido() {
  useTitulo('Tu pedido')
  const { listo } = useTemaDelSitio()
  const { token } = useParams()
  if (!listo) return <PaginaCargando />
  return (
    <main className="sitio relative h-dvh overflow-hidden">
      {token ? <MapaEntrega token={token} /> : <LigaInvalida />}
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
