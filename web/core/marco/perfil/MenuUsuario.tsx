/*
 * Draws the header button with the signed-in person's photo, name and role, and the menu that
 * opens from it. The profile comes from a react-query entry under the same key prefix that the
 * profile form invalidates after a save, which is how a new name or photo gets here. Until it
 * arrives, or if it cannot be read, the name falls back to the stored permission and then to the
 * email. The role adds the settings and tour entries, and a small screen adds branch and theme.
 * The profile dialog is opened by state kept here.
 */
import { skipToken, useQuery } from '@tanstack/react-query'
import { ChevronDown, Compass, LogOut, Settings, UserRound } from 'lucide-react'
import { useState } from 'react'
import { useLocation } from 'react-router'
import { nombreEnPermiso } from '@/core/conexion/permisoGuardado.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import { OpcionesDeSucursal } from '@/core/marco/OpcionesDeSucursal.tsx'
import { DialogoPerfil } from '@/core/marco/perfil/DialogoPerfil.tsx'
import { etiquetaRol } from '@/core/marco/perfil/etiquetaRol.ts'
import { claveDePerfil, leerPerfil } from '@/core/marco/perfil/perfil.ts'
import { useCambioDeTema } from '@/core/marco/perfil/useCambioDeTema.ts'
import { iniciarRecorrido } from '@/core/marco/recorrido/recorrido.ts'
import { useIrA } from '@/core/marco/useIrA.ts'
import { useSalir } from '@/core/marco/useSalir.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { Avatar } from '@/ui/Avatar.tsx'
import { Button } from '@/ui/Button.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { Menu, MenuContenido, MenuDisparador, MenuItem, MenuSeparador } from '@/ui/Menu.tsx'
import { useMovil } from '@/ui/useMovil.ts'

const INICIO = '/pos/dashboard'
/** Time for the dashboard to draw what the tour points at. */
const ESPERA_DEL_RECORRIDO_MS = 400

/**
 * Who is signed in, and what belongs to that person. On a phone, whose header has no room for them, also what is
 * seldom changed: the branch and the colours.
 */
export function MenuUsuario() {
  const { user, role } = useAuth()
  const { salir } = useSalir()
  const [perfilAbierto, setPerfilAbierto] = useState(false)
  const irA = useIrA()
  const { pathname } = useLocation()
  // Once read, the profile never goes stale by age, so remounting the header does not fetch it
  // again; an invalidation of its key does. Without a user, skipToken keeps the query from running
  // at all.
  const {
    data: perfil,
    isLoading,
    failureCount,
  } = useQuery({
    queryKey: claveDePerfil(user?.id),
    queryFn: user ? () => leerPerfil(user.id) : skipToken,
    staleTime: Number.POSITIVE_INFINITY,
  })
  // Placeholders show only during the first attempt. After one failure the fallback name and
  // avatar appear, while react-query may still be retrying behind them.
  const leyendo = isLoading && failureCount === 0
  // leerPerfil turns a missing name into an empty string, so || is needed here for the fallback to
  // apply; ?? would keep the blank.
  const nombre = perfil?.full_name || nombreEnPermiso(user?.id)
  const movil = useMovil()
  const { branches } = useBranch()
  const tema = useCambioDeTema()
  // Decides which entries the menu shows: settings and the tour appear for these two roles only.
  const esAdmin = role === 'admin' || role === 'co_admin'

  // Goes to the dashboard first when the person is elsewhere, then starts the tour after a short
  // wait. The second check reads the browser's own location because pathname was captured when
  // this closure was rendered and would still name the page that was left.
  async function verRecorrido(): Promise<void> {
    if (pathname !== INICIO) await irA(INICIO)
    // Somebody stays where something is not saved yet.
    if (location.pathname === INICIO) setTimeout(iniciarRecorrido, ESPERA_DEL_RECORRIDO_MS)
  }

  // The name and role are hidden only visually below the lg width, so the button keeps a text for
  // screen readers. Without any name, the button shows the part of the email before the @. The
  // branch options need a small screen and more than one branch. DialogoPerfil stands beside the
  // menu rather than inside its content, so it does not depend on the menu staying open.
  return (
    <>
      <Menu>
        <MenuDisparador asChild>
          <Button variant="ghost" className="gap-2.5 px-1.5 md:pr-2.5">
            {leyendo ? (
              <Esqueleto className="size-9 rounded-full" />
            ) : (
              <Avatar nombre={nombre} correo={user?.email} imagen={perfil && urlArchivo(perfil.avatar_url)} />
            )}
            {/* As wide for every name, so that its arrival moves no button of the header. */}
            <span className="w-36 text-left leading-tight max-lg:sr-only">
              {leyendo && !nombre ? (
                <Esqueleto className="mb-1 h-3.5 w-28 rounded-sm" />
              ) : (
                <span className="block truncate text-sm">{nombre || user?.email?.split('@')[0]}</span>
              )}
              <span className="block truncate text-xs font-normal text-muted-foreground">
                {etiquetaRol(role)}
              </span>
            </span>
            <ChevronDown aria-hidden className="text-muted-foreground max-lg:hidden" />
          </Button>
        </MenuDisparador>
        <MenuContenido className="w-56 max-md:w-64">
          <div className="px-2.5 py-1.5">
            <p className="truncate text-sm font-medium">{nombre || 'Usuario'}</p>
            <p className="truncate text-xs text-muted-foreground">{user?.email}</p>
          </div>
          <MenuSeparador />
          {movil && branches.length > 1 && (
            <>
              <OpcionesDeSucursal />
              <MenuSeparador />
            </>
          )}
          <MenuItem onSelect={() => setPerfilAbierto(true)}>
            <UserRound aria-hidden />
            Mi Perfil
          </MenuItem>
          {esAdmin && (
            <>
              <MenuItem onSelect={() => void irA('/pos/configuracion')}>
                <Settings aria-hidden />
                Configuración
              </MenuItem>
              <MenuItem onSelect={verRecorrido}>
                <Compass aria-hidden />
                Ver recorrido del panel
              </MenuItem>
            </>
          )}
          {movil && (
            <MenuItem onSelect={tema.cambiar}>
              <tema.icono aria-hidden />
              {tema.texto}
            </MenuItem>
          )}
          <MenuSeparador />
          <MenuItem onSelect={salir} className="text-destructive [&_svg]:text-destructive">
            <LogOut aria-hidden />
            Cerrar Sesión
          </MenuItem>
        </MenuContenido>
      </Menu>
      <DialogoPerfil abierto={perfilAbierto} onCerrar={() => setPerfilAbierto(false)} />
    </>
  )
}
