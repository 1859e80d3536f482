/*
 * Chooses the marketing site's page for the current address and loads its code on demand. A fixed
 * map leads from path to lazy component, and paginaDe is the one lookup, used both for rendering
 * and for fetching ahead. While the component is mounted, listeners on the document notice a link
 * being pointed at or focused and start loading its page before the click.
 */
import { type ComponentType, Suspense, useEffect } from 'react'
import { useLocation } from 'react-router'
import { esRutaDeRegistro } from '@/core/dominio/esRutaDeRegistro.ts'
import { cargaPerezosa, type PantallaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import { CargandoPagina } from '@/platform/marketing/marco/CargandoPagina.tsx'
import { sinBarraFinal } from '@/platform/marketing/rutasSitio.ts'

/**
 * The lazy loader is given a module with a default export, while these pages are named exports, so
 * the named one is moved to default. The type parameter ties the text to the import: a name the
 * module does not export fails to compile.
 */
const pagina = <Nombre extends string>(
  nombre: Nombre,
  importar: () => Promise<Record<Nombre, ComponentType>>,
) => cargaPerezosa(async () => ({ default: (await importar())[nombre] }))

/**
 * Made once and entered under two paths, so both lead to the very same component.
 */
const Registro = cargaPerezosa(() => import('@/platform/signup/Registro.tsx'))

const PAGINAS: ReadonlyMap<string, PantallaPerezosa<object>> = new Map([
  ['/', pagina('InicioComercial', () => import('@/platform/marketing/paginas/InicioComercial.tsx'))],
  [
    '/funciones',
    pagina('FuncionesComercial', () => import('@/platform/marketing/paginas/FuncionesComercial.tsx')),
  ],
  ['/empresa', pagina('EmpresaComercial', () => import('@/platform/marketing/paginas/EmpresaComercial.tsx'))],
  [
    '/casos/pelkor-sushi',
    pagina('CasoExitoComercial', () => import('@/platform/marketing/paginas/CasoExitoComercial.tsx')),
  ],
  ['/registro', Registro],
  ['/alta', Registro],
  [
    '/terminos',
    pagina('TerminosComercial', () => import('@/platform/marketing/paginas/TerminosComercial.tsx')),
  ],
  [
    '/privacidad',
    pagina('PrivacidadComercial', () => import('@/platform/marketing/paginas/PrivacidadComercial.tsx')),
  ],
  [
    '/descargas',
    pagina('DescargasComercial', () => import('@/platform/marketing/paginas/DescargasComercial.tsx')),
  ],
])

const NoEncontrada = pagina(
  'NoEncontradaComercial',
  () => import('@/platform/marketing/paginas/NoEncontradaComercial.tsx'),
)

/**
 * Always yields a page, which is why precargar can be called on the result without a test. Paths
 * match whole: /funciones/x is not found, even though /funciones is.
 */
export const paginaDe = (ruta: string) => PAGINAS.get(sinBarraFinal(ruta)) ?? NoEncontrada

/** The page of the current address. Each comes with its own code, which is fetched when somebody reaches for its link. */
export function PaginasSitio() {
  const { pathname } = useLocation()
  const Pagina = paginaDe(pathname)

  useEffect(() => {
    // Both events bubble, so one listener on the document also covers links that are added later.
    // The target may be an icon or text element inside the link, hence closest.
    const precargar = ({ target }: Event) => {
      const enlace = target instanceof Element && target.closest('a')
      // Links to another origin are left alone, since their path could happen to equal one of
      // ours.
      if (enlace && enlace.origin === window.location.origin) void paginaDe(enlace.pathname).precargar()
    }
    document.addEventListener('pointerover', precargar, { passive: true })
    document.addEventListener('focusin', precargar)
    // Removal works only with the same function object, and the passive option plays no part in
    // the match.
    return () => {
      document.removeEventListener('pointerover', precargar)
      document.removeEventListener('focusin', precargar)
    }
  }, [])

  return (
    // Between two pages the first one stays until the next has come; the sign-up shows at once that it was pressed.
    <Suspense key={esRutaDeRegistro(pathname) ? 'registro' : 'pagina'} fallback={<CargandoPagina />}>
      <Pagina />
    </Suspense>
  )
}
