/*
 * Offers a drop-down of links taken from the menu of the person's role, with an entry for the
 * start screen in front where the menu lacks it.
 */
import { House, LayoutGrid } from 'lucide-react'
import { Fragment } from 'react'
import { Link, useLocation } from 'react-router'
import { menuPorRol } from '@/core/marco/navegacion/menuPorRol.ts'
import { rutaInicioPorRol } from '@/core/sesion/rutaInicioPorRol.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Menu, MenuContenido, MenuDisparador, MenuItem, MenuTitulo } from '@/ui/Menu.tsx'

/** The screens that a person may open, for headers without the navigation. */
export function MenuRapido() {
  const { role, user } = useAuth()
  const { pathname } = useLocation()
  const grupos = menuPorRol(role, user?.email)
  // Compared below with each `path` as plain text, so both have to be written alike, or the start
  // screen would be listed twice. Without a role there is no such entry.
  const inicio = rutaInicioPorRol(role)
  // Drivers begin on a screen that no list names; without this entry they could not get back to it.
  const faltaInicio = role && !grupos.some(({ items }) => items.some(({ path }) => path === inicio))

  // A group without a label gets no heading. An entry counts as current only when its path equals
  // the address exactly, so a screen deeper down marks none.
  return (
    <Menu>
      <MenuDisparador asChild>
        <BotonIcono icono={LayoutGrid} etiqueta="Ir a otra pantalla" />
      </MenuDisparador>
      <MenuContenido>
        {faltaInicio && (
          <MenuItem asChild>
            <Link to={inicio}>
              <House aria-hidden />
              Inicio
            </Link>
          </MenuItem>
        )}
        {grupos.map(({ label, items }) => (
          <Fragment key={label}>
            {label && <MenuTitulo>{label}</MenuTitulo>}
            {items.map(({ path, label: nombre, icon: Icono }) => (
              <MenuItem key={path} asChild>
                <Link to={path} aria-current={path === pathname ? 'page' : undefined}>
                  <Icono aria-hidden />
                  {nombre}
                </Link>
              </MenuItem>
            ))}
          </Fragment>
        ))}
      </MenuContenido>
    </Menu>
  )
}
