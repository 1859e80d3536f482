-- Written to and emptied again and again, to find out whether the database still has room for what comes.
create unlogged table auth.salud (relleno text not null);
