-- A translation agency
create table "Language" (code text primary key, name text not null);
create table "Client" (id serial primary key, name text not null, industry text not null, country text not null, "contactName" text, email text, "createdAt" date not null, "isActive" boolean not null default true);
create table "Translator" (id serial primary key, "firstName" text not null, "lastName" text not null, email text not null, city text, "ratePerWord" numeric(5,3) not null, rating numeric(3,2), "isFreelance" boolean not null, "joinedOn" date not null, "leftOn" date);
create table "TranslatorLanguage" ("translatorId" int not null references "Translator"(id), "languageCode" text not null references "Language"(code), "isNative" boolean not null, primary key ("translatorId","languageCode"));
create table "Project" (id serial primary key, reference text not null unique, title text not null, "clientId" int not null references "Client"(id), "translatorId" int references "Translator"(id), "sourceLanguage" text not null references "Language"(code), "targetLanguage" text not null references "Language"(code),
 "wordCount" int not null, fee numeric(10,2) not null, "translatorCost" numeric(10,2), "isUrgent" boolean not null, status text not null, "orderedOn" date not null, "dueOn" date not null, "deliveredOn" date);
create table "Invoice" (id serial primary key, number text not null unique, "clientId" int not null references "Client"(id), "projectId" int not null references "Project"(id), amount numeric(10,2) not null, "issuedOn" date not null, "dueOn" date not null, "paidOn" date);
insert into "Language" values ('en','English'),('de','German'),('fr','French'),('ar','Arabic'),('es','Spanish'),('it','Italian'),('nl','Dutch'),('tr','Turkish');
insert into "Client" (name,industry,country,"contactName",email,"createdAt","isActive")
select n, (string_to_array('legal,medical,tourism,engineering,publishing,tourism,legal,medical,engineering,publishing,legal,tourism,medical,engineering,publishing,tourism,legal,medical,publishing,engineering,retail,tourism,transport,retail,education,engineering,retail,retail,medical,education,finance,transport,publishing,finance',','))[g], (array['Germany','France','Germany','United Kingdom','Egypt','Netherlands','Germany'])[1+(g*3+g/5)%7],
 case when g%8=5 then null else (array['Anke Vogel','Paul Girard','Rania Aziz','Simon Hale','Marta Ruiz','Joost Bakker'])[1+(g*5)%6] end, case when g%11=7 then null else 'office@'||lower(split_part(n,' ',1))||'.example' end,
 date '2021-02-08'+(g*61+g*g%17)::int, g not in (6,19,27)
from unnest(array['Brandt Legal','Medira Clinics','Sunline Travel','Korvax Machines','Papertree Books','Delmar Hotels','Althaus Notaries','Nilepharm','Orbis Engineering','Fennwick Press','Ridgeway Law','Caldera Tours','Vitalis Labs','Steinmetz Pumps','Harlequin Media',
 'Lotus Spa Resorts','Tessera Patents','Meridian Health','Quillon Publishing','Hansa Cranes','Jasmin Cosmetics','Bluefin Ferries','Ostend Shipping','Camber Bikes','Primrose Schools','Zephyr Wind','Gallus Foods','Talia Fashion','Ekholm Optics','Redwood Museum','Sable Insurance','Ibis Airlines','Vesper Games','Aldgate Trust']) with ordinality x(n,g);
insert into "Translator" ("firstName","lastName",email,city,"ratePerWord",rating,"isFreelance","joinedOn","leftOn") values
('Lena','Hartmann','lena@tolk.example','Hamburg',0.085,4.72,false,'2019-04-01',null),('Youssef','Mansour','youssef@tolk.example','Cairo',0.078,4.91,true,'2020-09-14',null),('Claire','Dubois','claire@tolk.example','Lyon',0.092,4.35,true,'2021-01-11',null),
('Diego','Navarro','diego@tolk.example','Valencia',0.070,4.10,true,'2021-06-01',null),('Sofia','Bianchi','sofia@tolk.example','Turin',0.074,4.58,true,'2022-03-07',null),('Emre','Yildiz','emre@tolk.example','Izmir',0.061,3.87,true,'2022-10-03',null),
('Hana','Khoury','hana@tolk.example','Beirut',0.081,4.64,false,'2023-02-20',null),('Mark','Ellison','mark@tolk.example','Leeds',0.095,4.49,false,'2018-08-01',null),('Femke','de Wit','femke@tolk.example','Utrecht',0.088,null,true,'2026-05-04',null),
('Oskar','Reinhold','oskar@tolk.example','Vienna',0.083,3.95,true,'2020-02-03','2025-11-30'),('Amelie','Roche','amelie@tolk.example',null,0.079,4.22,true,'2024-07-15',null);
insert into "TranslatorLanguage" values (1,'de',true),(1,'en',false),(2,'ar',true),(2,'en',false),(2,'fr',false),(3,'fr',true),(3,'en',false),(3,'de',false),(4,'es',true),(4,'en',false),(5,'it',true),(5,'en',false),(5,'es',false),(6,'tr',true),(6,'de',false),(6,'en',false),
 (7,'ar',true),(7,'en',false),(7,'de',false),(8,'en',true),(8,'de',false),(8,'fr',false),(9,'nl',true),(9,'en',false),(10,'de',true),(10,'en',false),(11,'fr',true),(11,'en',false);
insert into "Project" (reference,title,"clientId","translatorId","sourceLanguage","targetLanguage","wordCount",fee,"translatorCost","isUrgent",status,"orderedOn","dueOn","deliveredOn")
select 'P-'||to_char(o,'YYYY')||'-'||lpad(row_number() over (partition by extract(year from o) order by g)::text,4,'0'), (array['Contract','User manual','Brochure','Website texts','Patient leaflet','Annual report','Catalogue','Certificate'])[1+(g*g+g/3)%8]||' '||(array['A','B','C','D'])[1+g%4]||g,
 cl, case when st='quoted' then null else tr end, case when tl='en' then (array['de','fr'])[1+g%2] else 'en' end, tl, w, round(w*pr,2), case when st in ('quoted','cancelled') then null else round(w*t."ratePerWord",2) end, urgent, st, o, due, case when st='delivered' then del end
from (select x.*, case when g%19=7 then 'cancelled' when g in (603,611,616,619) then 'quoted' when del>'2026-12-08' or g in (566,574,581) then 'in_progress' else 'delivered' end st,
  (select l."languageCode" from "TranslatorLanguage" l where l."translatorId"=tr and l."isNative") tl
 from (select g, date '2024-12-10'+g*728/620 o, g%9=4 urgent, 260+(g*g*37+g*113)%5200 w, 0.12+(g*g)%7*0.01+case when g%9=4 then 0.04 else 0 end pr,
   1+floor(33*power((g*g*5+g*17)%613/613.0,1.35))::int cl,
   case when (g*g*3+g)%101%13=8 and g<510 then 8 when (g*g*3+g)%101%13=9 and g>=300 then 1 else (array[1,2,3,4,5,6,7,8,2,3,11,1,7])[1+(g*g*3+g)%101%13] end tr,
   date '2024-12-10'+g*728/620+case when g%9=4 then 2 else 6+g%12 end due, date '2024-12-10'+g*728/620+case when g%9=4 then 2 else 6+g%12 end -2+(g*7+g/5)%11/3 del from generate_series(1,620) g where not (g%4=1 and extract(month from date '2024-12-10'+g*728/620) in (2,8) or g%6=2 and extract(month from date '2024-12-10'+g*728/620) in (5,7,12) and g<600)) x) y join "Translator" t on t.id=tr order by g;
update "Project" set "translatorId"=10 where id%7=3 and "translatorId"=1 and "orderedOn"<'2025-11-10';
update "Project" set "translatorId"=9, "targetLanguage"='nl', "sourceLanguage"='en' where id%13=5 and "orderedOn">='2026-05-10' and "translatorId" is not null;
update "Project" p set "translatorCost"=round("wordCount"*"ratePerWord",2) from "Translator" t where t.id="translatorId" and t.id in (9,10) and "translatorCost" is not null;
update "Project" p set "clientId"=p."clientId"-20 from "Client" c where c.id=p."clientId" and c."createdAt">p."orderedOn";
update "Project" set "clientId"=2 where "clientId" in (6,19,27) and "orderedOn">='2026-03-01';
insert into "Invoice" (number,"clientId","projectId",amount,"issuedOn","dueOn","paidOn")
select 'INV-'||to_char(i,'YY')||lpad(row_number() over (order by i,id)::text,4,'0'), "clientId", id, fee, i, i+30, case when p<='2026-12-09' and id%83<>12 then p end
from (select *, "deliveredOn"+1+id%4 i, "deliveredOn"+1+id%4+6+(id*id*3+id)%31 p from "Project" where status='delivered') x where i<='2026-12-09' order by i,id;
