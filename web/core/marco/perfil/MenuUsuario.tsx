import { skipToken, useQuery } from '@tanstack/react-query'
import { ChevronDown, Compass, LogOut, Settings, UserRound } from 'lucide-react'
import { useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { DialogoPerfil } from '@/core/marco/perfil/DialogoPerfil.tsx'
import { etiquetaRol } from '@/core/marco/perfil/etiquetaRol.ts'
import { claveDePerfil, leerPerfil } from '@/core/marco/perfil/perfil.ts'
import { iniciarRecorrido } from '@/core/marco/recorrido/recorrido.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Avatar } from '@/ui/Avatar.tsx'
import { Button } from '@/ui/Button.tsx'
import { Menu, MenuContenido, MenuDisparador, MenuItem, MenuSeparador } from '@/ui/Menu.tsx'

const INICIO = '/pos/dashboard'
/** Time for the dashboard to draw what the tour points at. */
const ESPERA_DEL_RECORRIDO_MS = 400

/** Who is signed in, and what belongs to that person. */
export function MenuUsuario() {
  const { user, role, signOut } = useAuth()
  const [perfilAbierto, setPerfilAbierto] = useState(false)
  const navegar = useNavigate()
  const { pathname } = useLocation()
  const { data: perfil } = useQuery({
    queryKey: claveDePerfil(user?.id),
    queryFn: user ? () => leerPerfil(user.id) : skipToken,
    staleTime: Number.POSITIVE_INFINITY,
  })
  const esAdmin = role === 'admin' || role === 'co_admin'

  function verRecorrido() {
    if (pathname !== INICIO) navegar(INICIO)
    setTimeout(iniciarRecorrido, ESPERA_DEL_RECORRIDO_MS)
  }

  async function salir() {
    await signOut()
    navegar('/pos')
  }

  return (
    <>
      <Menu>
        <MenuDisparador asChild>
          <Button variant="ghost" className="gap-2.5 px-1.5 md:pr-2.5">
            <Avatar nombre={perfil?.full_name} correo={user?.email} imagen={perfil?.avatar_url} />
            <span className="max-w-40 text-left leading-tight max-lg:sr-only">
              <span className="block truncate text-sm">
                {perfil?.full_name || user?.email?.split('@')[0]}
              </span>
              <span className="block truncate text-xs font-normal text-muted-foreground">
                {etiquetaRol(role)}
              </span>
            </span>
            <ChevronDown aria-hidden className="text-muted-foreground max-lg:hidden" />
          </Button>
        </MenuDisparador>
        <MenuContenido className="w-56">
          <div className="px-2.5 py-1.5">
            <p className="truncate text-sm font-medium">{perfil?.full_name || 'Usuario'}</p>
            <p className="truncate text-xs text-muted-foreground">{user?.email}</p>
          </div>
          <MenuSeparador />
          <MenuItem onSelect={() => setPerfilAbierto(true)}>
            <UserRound aria-hidden />
            Mi Perfil
          </MenuItem>
          {esAdmin && (
            <>
              <MenuItem onSelect={() => navegar('/pos/configuracion')}>
                <Settings aria-hidden />
                Configuración
              </MenuItem>
              <MenuItem onSelect={verRecorrido}>
                <Compass aria-hidden />
                Ver recorrido del panel
              </MenuItem>
            </>
          )}
          <MenuSeparador />
          <MenuItem onSelect={salir} className="text-destructive [&_svg]:text-destructive">
            <LogOut aria-hidden />
            Cerrar Sesión
          </MenuItem>
        </MenuContenido>
      </Menu>
      <DialogoPerfil abierto={perfilAbierto} onCambio={setPerfilAbierto} />
    </>
  )
}
