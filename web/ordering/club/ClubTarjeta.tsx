import { Link } from 'react-router'
import { CodigoDeCaja } from '@/ordering/club/CodigoDeCaja.tsx'
import { InvitacionAlClub } from '@/ordering/club/InvitacionAlClub.tsx'
import { MovimientosClub } from '@/ordering/club/MovimientosClub.tsx'
import { NivelClub } from '@/ordering/club/NivelClub.tsx'
import { TarjetaDeMiembro } from '@/ordering/club/TarjetaDeMiembro.tsx'
import type { FichaDelClub } from '@/site/cliente/Cliente.ts'

export interface ClubTarjetaProps {
  readonly club: FichaDelClub
  /** Reads the customer again, after a change. */
  readonly onCambio: () => Promise<void>
  /** Nobody has proven his number: the till does not find him by it. */
  readonly sinCelular?: boolean
}

/** What a customer has in the loyalty club, or an invitation to join. */
export function ClubTarjeta({ club, onCambio, sinCelular }: ClubTarjetaProps) {
  if (!club.miembro) return <InvitacionAlClub club={club} onCambio={onCambio} />
  return (
    <div className="grid grid-cols-1 gap-5">
      <TarjetaDeMiembro club={club} />
      <CodigoDeCaja club={club} sinCelular={sinCelular} />
      <NivelClub club={club} onCambio={onCambio} />
      {club.movimientos.length > 0 && <MovimientosClub movimientos={club.movimientos} />}
      <Link to="/club" className="sitio-enlace justify-self-center">
        Condiciones del Club
      </Link>
    </div>
  )
}
