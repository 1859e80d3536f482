import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'

/** Where a file of the restaurant lies in storage: nobody may write outside the folder named by the company's id. */
export function rutaArchivoEmpresa(...partes: string[]): string {
  const empresa = idEmpresaActual()
  if (!empresa) throw new Error('No hay empresa activa para guardar el archivo.')
  return [empresa, ...partes.map((parte) => parte.replace(/^\/+|\/+$/g, '')).filter(Boolean)].join('/')
}
