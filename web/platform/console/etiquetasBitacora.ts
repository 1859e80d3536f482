/** What the trail calls each action; one without a name here shows its id. */
export const etiquetasBitacora: Readonly<Record<string, string>> = {
  'empresa.alta': 'Alta de empresa',
  'dominio.verificado': 'Dominio verificado',
  'dominio.sin_verificar': 'Dominio sin verificar',
  'plataforma.admin_agregar': 'Admin agregado',
  'plataforma.admin_quitar': 'Admin quitado',
}
