import { lazy, Suspense } from 'react'
import { useSearchParams } from 'react-router'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useRecargarContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { Button } from '@/ui/Button.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'

const EditorVisual = lazy(() => import('@/builder/editor/EditorVisual.tsx'))

export default function SitioWeb() {
  const { company, refresh } = useTenant()
  const recargar = useRecargarContenidoEmpresa()
  const [busqueda, setBusqueda] = useSearchParams()
  return (
    <Layout>
      <PageHeader titulo="Sitio web" />
      <Button disabled={!company} onClick={() => setBusqueda({ editor: '1' })}>
        Abrir el editor
      </Button>
      {company && busqueda.get('editor') === '1' && (
        <Suspense fallback={<PaginaCargando />}>
          <EditorVisual
            companyId={company.id}
            nombre={company.name}
            colores={{
              primario: company.branding.primary_color,
              secundario: company.branding.secondary_color,
            }}
            urlSitio={urlRestaurante(company.slug)}
            onCerrar={() => setBusqueda({}, { replace: true })}
            onPublicado={() => {
              void recargar(company.id)
              void refresh()
            }}
          />
        </Suspense>
      )}
    </Layout>
  )
}
