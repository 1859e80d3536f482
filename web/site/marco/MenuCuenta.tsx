/*
 * Shows a round button with the user's initial, which opens a menu with the account's pages and
 * the way to sign out. Name and sign-out both come from `useAuth`.
 */
import { LogOut, MapPin, Receipt, User } from 'lucide-react'
import { Link } from 'react-router'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Menu, MenuContenido, MenuDisparador, MenuItem, MenuSeparador, MenuTitulo } from '@/ui/Menu.tsx'

const PAGINAS = [
  { texto: 'Mi cuenta', ruta: '/mi-cuenta', Icono: User },
  { texto: 'Mis pedidos', ruta: '/mis-pedidos', Icono: Receipt },
  { texto: 'Mis direcciones', ruta: '/mis-direcciones', Icono: MapPin },
]

export default function MenuCuenta() {
  const { user, signOut } = useAuth()
  const completo = user?.user_metadata.full_name
  // The metadata is not sure to hold a string, hence the check before `trim`. A blank name falls
  // through to the part of the email before the @, and that to "Cuenta", so there is a first
  // letter to show: "ana@…" without a name gives "ana" and the initial "A".
  const nombre = (typeof completo === 'string' && completo.trim()) || user?.email?.split('@')[0] || 'Cuenta'
  return (
    <Menu>
      <MenuDisparador
        aria-label="Mi cuenta"
        className="mx-1 grid size-11 place-items-center rounded-full sitio-lleno font-semibold"
      >
        {nombre.charAt(0).toUpperCase()}
      </MenuDisparador>
      <MenuContenido>
        <MenuTitulo className="max-w-60 truncate">{nombre}</MenuTitulo>
        {PAGINAS.map(({ texto, ruta, Icono }) => (
          <MenuItem key={ruta} asChild>
            <Link to={ruta}>
              <Icono aria-hidden />
              {texto}
            </Link>
          </MenuItem>
        ))}
        <MenuSeparador />
        <MenuItem onSelect={() => void signOut()}>
          <LogOut aria-hidden />
          Cerrar sesión
        </MenuItem>
      </MenuContenido>
    </Menu>
  )
}
